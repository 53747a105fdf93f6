/*
 * Checks the batching of calls with fake timers: the quiet period, the order within a batch and
 * calls made during delivery.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { mergeAction } from './mergeAction.ts';

it('delivers close calls together, actions first, and keeps a call made by a callback', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const delivered: string[] = [];
  mergeAction(undefined, () => delivered.push('first'));
  vi.advanceTimersByTime(4);
  mergeAction('drop', (action) => {
    delivered.push(action);
    mergeAction(undefined, () => delivered.push('nested'));
  });
  vi.advanceTimersByTime(4);
  mergeAction(undefined, () => delivered.push('third'));
  // The calls came at 0, 4 and 8 ms. Each restarts the 10 ms wait, so delivery is due at 18 ms,
  // and this is 17.
  vi.advanceTimersByTime(9);
  expect(delivered).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(delivered).toEqual(['drop', 'first', 'third']);
  vi.advanceTimersByTime(10);
  expect(delivered.at(-1)).toBe('nested');
});
