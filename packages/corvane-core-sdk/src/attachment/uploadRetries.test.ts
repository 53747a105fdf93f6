import { err } from 'corvane-err-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { sendWithRetries } from './uploadRetries.ts';

it.each([
  ['hours without a connection', { isWholeFile: true, isReachable: false }, 2701],
  ['minutes for a block on a connection that comes and goes', { isReachable: true }, 76],
  ['only a few times for a whole file', { isWholeFile: true, isReachable: true }, 4],
])('retries for %s', async (_, { isReachable, ...options }, attemptCount) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const send = vi.fn(async () => err({ code: 'http:502', reason: 'Bad gateway', httpStatus: 502 }));
  const { signal } = new AbortController();
  const isServiceReachable = async () => isReachable;
  const sent = sendWithRetries(send, { ...options, isServiceReachable, signal });
  await vi.runAllTimersAsync();
  expect((await sent).value).toMatchObject({ httpStatus: 502 });
  expect(send).toHaveBeenCalledTimes(attemptCount);
});
