/*
 * Simulates sleep by moving the clock without firing timers, then lets one minute pass, within
 * which the regular recheck must report the new day exactly once.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { subscribeToDayChange } from './subscribeToDayChange.ts';

afterEach(() => vi.useRealTimers());

it('notices the new day soon after a night of sleep, during which no timer ran', () => {
  vi.useFakeTimers({ now: new Date('2024-05-01T18:00:00Z') });
  const callback = vi.fn();
  subscribeToDayChange({ timeZone: 'UTC', utcOffsetMinutes: 0 }, callback);
  vi.setSystemTime(new Date('2024-05-02T08:00:00Z'));
  vi.advanceTimersByTime(60_000);
  expect(callback).toHaveBeenCalledOnce();
});
