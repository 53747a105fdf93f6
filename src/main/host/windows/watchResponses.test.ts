/*
 * Plays a browser whose page never answers, under fake time, and checks in which second its
 * process is ended, depending on the processor time it gets.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DebuggingSession } from '../browser/debuggingPipe.ts';
import { watchResponses } from './watchResponses.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// The question goes out at 1 s and processor time is first read at 4 s, after three misses. A full
// share has used 7 s at the tenth miss, at 11 s; a tenth reaches the required 5 s at 54 s; none
// waits for the sixtieth miss, at 61 s.
it.each([
  ['that is busy', { processorShare: 1, endsAfterSeconds: 11 }],
  ['that other programs keep from running', { processorShare: 0.1, endsAfterSeconds: 54 }],
  ['that waits for ever', { processorShare: 0, endsAfterSeconds: 61 }],
])('ends a page %s, after %o', async (_, { processorShare, endsAfterSeconds }) => {
  const start = Date.now();
  const ends: number[] = [];
  /** A browser whose page responds to everything but the question whether it still does. */
  const session: DebuggingSession = new DebuggingSession((text) => {
    const { id, method } = JSON.parse(text.slice(0, -1));
    const seconds = (Date.now() - start) / 1000;
    if (method === 'Runtime.evaluate') return;
    if (method === 'Page.crash') ends.push(Math.round(seconds));
    const cpuTime = 100 + seconds * processorShare;
    const processInfo = [{ type: 'renderer', id: 7, cpuTime }];
    queueMicrotask(() => session.receive({ id, result: { processInfo } }));
  });
  const onChange = vi.fn();
  const stop = await watchResponses(session, {
    browser: session,
    isVisible: () => true,
    onChange,
  });
  await vi.advanceTimersByTimeAsync((endsAfterSeconds - 1) * 1000);
  expect(ends).toEqual([]);
  await vi.advanceTimersByTimeAsync(5000);
  // Later checks still find the page silent, but must not end it twice.
  expect(ends).toEqual([endsAfterSeconds]);
  expect(onChange.mock.calls).toEqual([[false]]);
  stop();
});
