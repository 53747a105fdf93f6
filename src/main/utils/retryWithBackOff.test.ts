/*
 * Runs the retry loop on fake timers against a request that always reports a lost connection, and
 * measures how long it keeps trying.
 */
import { err } from 'corvane-err-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { retryWithBackOff } from './retryWithBackOff.ts';

it.each([0, 60_000])(
  'waits five minutes for a connection, if each attempt takes %d ms',
  async (durationMs) => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    let lostAt: number | undefined;
    const waiting = retryWithBackOff(async () => {
      await new Promise((resolve) => setTimeout(resolve, durationMs));
      lostAt ??= Date.now();
      return err({ code: 'http:504', httpStatus: 504, reason: 'No response in time' });
    }, new AbortController().signal);
    await vi.runAllTimersAsync();
    expect((await waiting).value).toMatchObject({ code: 'http:504' });
    // Counted from the first failure, so that the first attempt's own minute is left out.
    expect(Math.floor((Date.now() - (lostAt ?? 0)) / 60_000)).toBe(5);
  },
);
