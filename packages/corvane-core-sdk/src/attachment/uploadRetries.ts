import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isConnectionLost,
  isSignedOut,
  isTimeout,
  isTokenRefused,
} from 'corvane-err-utils';
import { ExponentialBackOff } from 'corvane-utils';

/** Counted from the first loss: one attempt can take minutes, so that their number says little. */
const maxLossMs = {
  /** The sign-in has expired, maybe overnight. Nothing is sent meanwhile. */
  signedOut: Number.POSITIVE_INFINITY,
  /** The service doesn't respond at all. Only short checks are sent meanwhile. */
  offline: 3 * 60 * 60_000,
  /** It responds, but not to the upload. */
  lost: 5 * 60_000,
};
const maxRefusals = 3;
type Cause = keyof typeof maxLossMs | 'refused';

/**
 * Sends a file, or a part of one, again while the connection is lost or `canRetry` allows it, and once an
 * account whose sign-in has expired has signed in again.
 */
export async function sendWithRetries<Value>(
  send: () => Promise<EitherResult<Value>>,
  {
    canRetry = isConnectionLost,
    isServiceReachable,
    isWholeFile = false,
    signal,
    onConnectionLost,
  }: {
    canRetry?: (error: BasicError) => boolean;
    isServiceReachable: () => Promise<boolean>;
    /** Each attempt is costly then, and a proxy that refuses the file looks like a lost connection. */
    isWholeFile?: boolean;
    signal: AbortSignal;
    onConnectionLost?: (() => void) | undefined;
  },
): Promise<EitherResult<Value>> {
  async function findCause(error: BasicError): Promise<Cause> {
    if (isSignedOut(error)) return 'signedOut';
    if (!isConnectionLost(error)) return 'refused';
    if (!(await isServiceReachable())) return 'offline';
    // A gateway that responds for the service has let the file through.
    const isOutage = error.httpStatus !== undefined && !isTimeout(error);
    return isWholeFile && !isOutage ? 'refused' : 'lost';
  }

  const lostAt: Partial<Record<Cause, number>> = {};
  let refusalCount = 0;
  function canGoOn(cause: Cause): boolean {
    if (cause === 'refused') return refusalCount++ < maxRefusals;
    // A service is often too busy at first when the connection is back.
    if (cause === 'offline') delete lostAt.lost;
    // This clock stands still while the computer sleeps.
    const now = performance.now();
    lostAt[cause] ??= now;
    if (now - lostAt[cause] < maxLossMs[cause]) return true;
    // On a slow line, each attempt to send a part of a file can take longer than that.
    return cause === 'lost' && !isWholeFile && refusalCount++ < maxRefusals;
  }

  const mustWait = async (cause: Cause) =>
    (cause === 'offline' || cause === 'signedOut') &&
    !signal.aborted &&
    canGoOn(cause) &&
    !(await isServiceReachable());

  const backOff = new ExponentialBackOff({ baseTimeFactor: 500, maxIntervalTime: 4000 });
  while (!signal.aborted) {
    const result = await send();
    if (result.isOk()) return result;
    // The account ends soon after the service has refused its token for good. A whole file isn't sent again to
    // find that out.
    const mayBeSignedOut =
      isSignedOut(result.value) || (!isWholeFile && isTokenRefused(result.value));
    if (!mayBeSignedOut && !canRetry(result.value)) return result;
    const cause = await findCause(result.value);
    if (!canGoOn(cause)) return result;
    do {
      if (cause !== 'refused') onConnectionLost?.();
      await backOff.waitBackOff(signal);
    } while (await mustWait(cause));
  }
  return uploadCancelled();
}

/** Tells a network that doesn't let the file through from a lost connection. */
export async function explainLoss<Value>(
  sent: EitherResult<Value>,
  isServiceReachable: () => Promise<boolean>,
): Promise<EitherResult<Value>> {
  if (sent.isOk() || !isConnectionLost(sent.value)) return sent;
  // Any response, such as a gateway's 503, shows that the file got through.
  if (sent.value.httpStatus || !(await isServiceReachable())) return sent;
  return err({ ...sent.value, code: GlobalErrCode.ATTACHMENT_UPLOAD_BLOCKED });
}

/** Never reported: a cancelled upload doesn't call `onFinish`. */
export function uploadCancelled() {
  const code = GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED;
  return err({ code, reason: 'The upload was cancelled.' });
}
