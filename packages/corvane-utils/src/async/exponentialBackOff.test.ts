/*
 * Compares the delay sequence at both ends of the random range, and after a reset.
 */
import { expect, it, vi } from 'vitest';
import { ExponentialBackOff } from './exponentialBackOff.ts';

it.each([
  [0, [1000, 2000, 4000, 8000, 16_000, 32_000, 60_000, 60_000]],
  [0.999_999_9, [1999, 3999, 7999, 15_999, 31_999, 59_999, 60_999, 60_999]],
])('doubles up to the cap and keeps its jitter there (random: %d)', (random, delays) => {
  // Just under 1 gives the largest jitter: 1000 + floor(0.9999999 * 1000) = 1999.
  using _random = vi.spyOn(Math, 'random').mockReturnValue(random);
  const backOff = new ExponentialBackOff({ baseTimeFactor: 1000, maxIntervalTime: 60_000 });
  expect(delays.map(() => backOff.nextDelay())).toEqual(delays);
  backOff.reset();
  expect(backOff.nextDelay()).toBe(delays[0]);
});
