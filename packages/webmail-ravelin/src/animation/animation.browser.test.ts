/*
 * Checks staggering, replacement, endless runs and the preset numbers on real elements in a
 * browser page. Fake timers replace waiting: `animate` ends a finite animation with `setTimeout`,
 * so advancing the clock finishes it, while `getAnimations` shows whether the browser still holds
 * an effect.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { animation } from './animation.ts';

let elements: HTMLElement[];

beforeEach(() => {
  vi.useFakeTimers();
  elements = [0, 1].map(() => document.createElement('div'));
  document.body.replaceChildren(...elements);
});
afterEach(() => void vi.useRealTimers());

const countAnimations = () => elements.map((element) => element.getAnimations().length);

test('elements finish one after another', () => {
  const definition = animation.fade(0, 1);
  // The second element starts 100 ms later: with the fade's 300 ms, the ends fall at 300 and 400.
  if (definition) definition.animSetting.domino = 100;
  const finished = vi.fn();
  const result = animation.animate(elements, definition);
  result.then(null, null, finished);
  vi.advanceTimersByTime(300);
  expect(finished.mock.calls).toEqual([[elements[0]]]);
  expect(countAnimations()).toEqual([0, 1]);
  expect(animation.isRunning()).toBe(true);
  vi.advanceTimersByTime(100);
  expect(result.isResolved()).toBe(true);
  expect(animation.isRunning()).toBe(false);
});

test('a new animation replaces the one on the same element', () => {
  const first = animation.animate(elements[0], animation.dropdown(true));
  // Starting the second animation resolves the first at once, and `cancel` then removes the
  // second's effect before any time passes.
  animation.animate(elements[0], animation.dropdown(false)).cancel('stop');
  expect(first.isResolved()).toBe(true);
  expect(countAnimations()).toEqual([0, 0]);
});

test('an infinite animation runs until it is resolved', () => {
  const definition = animation.slideLeft(20, true);
  definition.playParam.iteration = 'infinite';
  const result = animation.animate(elements, definition);
  vi.advanceTimersByTime(60_000);
  expect(countAnimations()).toEqual([1, 1]);
  result.resolve();
  expect(countAnimations()).toEqual([0, 0]);
});

test('presets', () => {
  expect(animation.progress(40, 40)).toBeUndefined();
  expect(animation.fade(1, 1)).toBeUndefined();
  // At 10 ms per pixel these would be 100, 500 and 1000; the limits of 200 and 800 change the
  // outer two.
  const durations = [
    [0, 10],
    [0, 50],
    [0, 100],
  ].map(([start = 0, end = 0]) => animation.progress(start, end)?.playParam.duration);
  expect(durations).toEqual([200, 500, 800]);
  expect([300, 30, 0].map((n) => animation.treeNodeExpand(n).playParam.duration)).toEqual([
    500, 50, 0,
  ]);
  expect(animation.slideLeft(5, false, 0)).toMatchObject({
    playParam: { duration: 200, timing: 'ease-in' },
    keyframe: [{ transform: { translateX: 0 } }, { transform: { translateX: -5 } }],
  });
  expect(animation.animate(elements, null).isResolved()).toBe(true);
});
