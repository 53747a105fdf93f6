/*
 * Holds the decisions of the authorization flow as pure functions, apart from the hook that sends
 * the requests and sets the timers. One decides whether a launch address may be opened, the other
 * turns a status response into the next step: poll again after a delay, or stop with a final
 * outcome. The retry count is kept by the caller, which passes it in and gets the next one back.
 */
import { type BasicError, type EitherResult, GlobalErrCode } from 'corvane-err-utils';

export type StatusOutcome =
  | { kind: 'poll'; delayMs: number; nextAutomaticRetryCount: number }
  | { kind: 'committed' | 'failed' | 'unavailable' };

const statusPollIntervalMs = 1500;
/**
 * Indexed by the number of automatic retries so far. Counts 0 to 3 wait 1, 2, 4 and 8 seconds;
 * count 4 finds no entry, which ends the retries.
 */
const statusRetryBackoffMs = [1000, 2000, 4000, 8000];

const expiredFlowCodes = ['rpc:integratedApp.flowExpired', 'http:410'];
const retryableCodes: readonly string[] = [
  GlobalErrCode.REQUEST_TIMEOUT,
  GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
  GlobalErrCode.REQUEST_CANNOT_FIND_HOST,
  ...[408, 429, 500, 502, 503, 504].map((status) => `http:${status}`),
];

/** Plain HTTP is allowed only for the deployment's own relay. */
export function getAllowedLaunchUrl(launchUrl: string | undefined, apiOrigin: string) {
  // URL.parse gives null for a missing, relative or malformed address, so none of these matches a
  // protocol below and the result is undefined.
  const url = URL.parse(launchUrl ?? '');
  const isOwnRelay = url?.protocol === 'http:' && url.origin === URL.parse(apiOrigin)?.origin;
  return url?.protocol === 'https:' || isOwnRelay ? launchUrl : undefined;
}

// The gateway can keep a business code beside a temporary HTTP status.
const isRetryable = ({ code, httpStatus }: BasicError) =>
  retryableCodes.includes(code) || retryableCodes.includes(`http:${httpStatus}`);

export function resolveAuthorizationStatusOutcome({
  response,
  automaticRetryCount,
}: {
  response: EitherResult<{ flow?: { stage?: string } }>;
  automaticRetryCount: number;
}): StatusOutcome {
  if (response.isOk()) {
    const stage = response.value.flow?.stage;
    // A successful answer resets the count, so a later run of errors gets the full set of retries
    // again.
    if (stage === 'PROCESSING') {
      return { kind: 'poll', delayMs: statusPollIntervalMs, nextAutomaticRetryCount: 0 };
    }
    if (stage === 'COMMITTED') return { kind: 'committed' };
    return { kind: stage === 'FAILED' ? 'failed' : 'unavailable' };
  }
  // An expired flow can't recover by waiting, so it is sorted out before the retry check and ends
  // as failed, which makes the user's retry start a new flow.
  if (expiredFlowCodes.includes(response.value.code)) return { kind: 'failed' };
  // An error that isn't temporary and a spent retry list both give undefined here and so end as
  // unavailable.
  const delayMs = isRetryable(response.value)
    ? statusRetryBackoffMs[automaticRetryCount]
    : undefined;
  if (delayMs === undefined) return { kind: 'unavailable' };
  return { kind: 'poll', delayMs, nextAutomaticRetryCount: automaticRetryCount + 1 };
}
