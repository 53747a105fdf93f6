/*
 * Lets a request fail the same way each time, then compares how often it was sent and which error
 * came back.
 */
import { err } from 'corvane-err-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import { resendIfLost } from './resendIfLost.ts';

it.each([
  ['three times without a response', undefined, 3],
  ['once more to a service that is overrun', 429, 2],
  ['once more after an error of the service itself', 500, 2],
  ['only once if it is refused', 403, 1],
])('sends a request %s', async (_, httpStatus, count) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const error = { code: 'REQUEST_NETWORK_UNKNOWN_ERROR', reason: '', httpStatus };
  const send = vi.fn(async () => err(error));
  const sent = resendIfLost(send);
  // The pauses between sends use fake timers, so `sent` could not settle unless they run here.
  await vi.runAllTimersAsync();
  expect([(await sent).value, send.mock.calls.length]).toEqual([error, count]);
});
