/*
 * Checks how long and how often a failing upload is sent again, and when the service counts as
 * reachable. sendInVain runs sendWithRetries on fake timers with a send that always fails, and
 * measures attempts and elapsed minutes. The sign-in test switches from refusal to success midway,
 * and the last one calls isServiceReachable directly with a stubbed client.
 */
import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { netDiskOf } from '../drive/driveTypes.ts';
import { isServiceReachable } from './isServiceReachable.ts';
import { sendWithRetries } from './uploadRetries.ts';

const minuteMs = 60_000;
/**
 * Has no HTTP status, unlike the outage below. With a reachable service, that makes a whole file
 * count as refused rather than lost.
 */
const lost = { code: 'REQUEST_NETWORK_UNKNOWN_ERROR', reason: 'The connection was lost' };
const outage: BasicError = { code: 'http:502', reason: 'Bad gateway', httpStatus: 502 };

/** Sends a file that always fails, and returns how often and for how long. */
async function sendInVain({ error = outage, sendMs = 0, isReachable = true, isWholeFile = true }) {
  // Has to come before the start time is taken, so that the clock and the timers advance together.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const startedAt = performance.now();
  const send = vi.fn(async () => {
    await new Promise((resolve) => setTimeout(resolve, sendMs));
    return err(error);
  });
  const { signal } = new AbortController();
  const isServiceReachable = async () => isReachable;
  const sent = sendWithRetries(send, { isWholeFile, isServiceReachable, signal });
  // Runs until no timer is left, which covers the sends as well as the pauses between them.
  await vi.runAllTimersAsync();
  expect((await sent).value).toEqual(error);
  return [send.mock.calls.length, Math.floor((performance.now() - startedAt) / minuteMs)];
}

// Expects the number of sends and the whole minutes passed. With 20-minute sends, the loss is
// first noted at minute 20, and the second send fails at minute 40, beyond the five-minute limit.
// A whole file stops there, while a part gets three more attempts and ends after five sends at
// minute 100.
it.each([
  ['a last time after hours without a service', { isReachable: false }, [2, 180]],
  ['for five minutes while a gateway responds for the service', {}, [expect.any(Number), 5]],
  ['once more if that takes long', { sendMs: 20 * minuteMs }, [2, 40]],
  ['a few times more for a part of it', { sendMs: 20 * minuteMs, isWholeFile: false }, [5, 100]],
  ['a few times if the network seems to block it', { error: lost }, [4, 0]],
])('sends a file again %s', async (_, failure, expected) => {
  expect(await sendInVain(failure)).toEqual(expected);
});

it('goes on where it was after a new sign-in, however late that comes', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const refused = { code: 'REQUEST_NETWORK_UNKNOWN_ERROR', reason: 'Refused', httpStatus: 401 };
  const signedOut = { code: 'DESKTOP_ACCOUNT_INSTANCE_NOT_REGISTERED', reason: 'Signed out' };
  let isSignedIn = false;
  // The first send is refused. Later ones report a signed-out account until the sign-in returns.
  const send = vi
    .fn<() => Promise<EitherResult<string>>>()
    .mockResolvedValueOnce(err(refused))
    .mockImplementation(async () => (isSignedIn ? ok('sent') : err(signedOut)));
  const { signal } = new AbortController();
  const sent = sendWithRetries(send, { isServiceReachable: async () => isSignedIn, signal });
  // Fourteen hours, well past the three-hour limit for an unreachable service, because waiting for
  // a sign-in has no limit.
  await vi.advanceTimersByTimeAsync(14 * 60 * minuteMs);
  isSignedIn = true;
  await vi.runAllTimersAsync();
  // Three sends in all: the refused one, the one that finds the account signed out, and the one
  // after the sign-in. In between, only reachability is checked.
  expect([await sent, send.mock.calls.length]).toEqual([ok('sent'), 3]);
});

// An error still proves the service reachable if it shows that the service handled the request, as
// a full drive or a failure of this one request does.
it.each([
  [lost, false],
  [{ code: 'REQUEST_NOT_AUTH', reason: 'An account that still runs after its sign-in' }, false],
  [{ code: 'drive.full', reason: 'No space' }, true],
  [{ code: 'http:500', reason: 'Only this request fails', httpStatus: 500 }, true],
])('sends nothing before the service would take it: %o', async (error, isReachable) => {
  // The stub offers only request, the one member that isServiceReachable uses.
  const requestClient = { request: async () => err(error) } as unknown as SdkDeps['requestClient'];
  expect(await isServiceReachable({ requestClient }, netDiskOf(''))).toBe(isReachable);
});
