import { err } from 'corvane-err-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { sendWithRetries } from './uploadRetries.ts';

it.each([
  ['minutes for a lost connection', 100, async () => false, 76],
  ['only a few times for a whole file that is refused at once', 100, async () => true, 4],
  ['only a few times for one that is refused when it is sent', 60_000, async () => false, 4],
  ['minutes for a slow block', 60_000, undefined, 76],
])('retries for %s', async (_, attemptMs, isServiceReachable, attemptCount) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const send = vi.fn(async () => {
    await new Promise((resolve) => setTimeout(resolve, attemptMs));
    return err({ code: 'http:502', reason: 'Bad gateway', httpStatus: 502 });
  });
  const { signal } = new AbortController();
  const sent = sendWithRetries(send, { isServiceReachable, signal });
  await vi.runAllTimersAsync();
  expect((await sent).value).toMatchObject({ httpStatus: 502 });
  expect(send).toHaveBeenCalledTimes(attemptCount);
});
