import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { aiMessageHandler } from '../streams/aiMessageHandler.ts';
import {
  calculateDynamicDelay,
  createTextStreamController,
  type TextStreamOptions,
} from './createTextStreamController.ts';

const options: TextStreamOptions = {
  defaultDelay: 40,
  minDelay: 10,
  maxDelay: 200,
  maxChangeRatio: 0.5,
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  ['is limited from below', 5, 20],
  ['is limited from above', 90, 60],
  ['follows the stream', 33.4, 33],
])('a delay %s', (_name, idealDelay, expected) => {
  const state = { target: 'x'.repeat(110), position: 10, delay: 40, receivedTime: 0 };
  const predictedEndTime = Date.now() + idealDelay * 100;
  expect(calculateDynamicDelay({ ...state, predictedEndTime }, options)).toBe(expected);
});

it('reveals a growing text at its pace, and starts again for another text', () => {
  const controller = createTextStreamController(options);
  const read = () => controller.getValue().content;
  controller.startStreaming('');
  expect(controller.getValue()).toEqual({ content: '', isStreaming: false });

  controller.startStreaming('Dear Jonas,');
  expect(controller.getValue()).toEqual({ content: 'D', isStreaming: true });
  vi.advanceTimersByTime(200);
  const soFar = read();
  expect('Dear Jonas,').toContain(soFar);
  expect(soFar.length).toBeGreaterThan(3);
  controller.startStreaming('Dear Jonas, the berth is free.');
  expect(read()).toBe(soFar);
  vi.advanceTimersByTime(5000);
  expect(controller.getValue()).toEqual({
    content: 'Dear Jonas, the berth is free.',
    isStreaming: false,
  });

  controller.startStreaming('Hello');
  expect(read()).toBe('H');
  controller.stopStreaming();
  expect(controller.getValue()).toEqual({ content: 'Hello', isStreaming: false });
  controller.dispose();
  controller.startStreaming('Hello again');
  vi.runAllTimers();
  expect(read()).toBe('Hello');
});

it('catches up after a timer was late, and never splits a character', () => {
  const family = '👨‍👩‍👧‍👦';
  const text = `${family} `.repeat(20);
  const controller = createTextStreamController(options);
  const steps: string[] = [];
  controller.subscribe(() => steps.push(controller.getValue().content));
  controller.startStreaming(text);
  vi.setSystemTime(Date.now() + 4000);
  vi.advanceTimersToNextTimer();
  expect(controller.getValue().content.length).toBeGreaterThan(text.length / 2);
  vi.runAllTimers();
  expect(steps.at(-1)).toBe(text);
  for (const step of steps) expect(step.replaceAll(family, '').trim()).toBe('');
});

it.each([
  ['{"success":true,"data":{"finished":true,"content":"Hi"}}', 'Hi', true],
  ['{"success":true}', undefined, false],
])('reads the frame %s', (text, content, isFinished) => {
  const frame = aiMessageHandler(text);
  expect(frame.isOk() && frame.value).toMatchObject({ isFinished });
  expect(frame.isOk() && frame.value.result.data?.content).toBe(content);
});

it.each([
  ['{"success":false,"code":1007,"message":"Quota used up"}', 'ai:1007', 'Quota used up'],
  ['{"success":false}', 'ai:unknown', undefined],
  ['null', 'JSON_PARSE_SYNTAX_ERROR', undefined],
  ['{"succ', 'JSON_PARSE_SYNTAX_ERROR', undefined],
])('fails for the frame %s', (text, code, message) => {
  const frame = aiMessageHandler(text);
  expect(frame.isErr() && frame.value).toMatchObject({ code, ...(message && { message }) });
});
