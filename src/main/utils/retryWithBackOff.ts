import {
  type BasicError,
  type EitherResult,
  GlobalErrCode,
  isConnectionLost,
} from 'corvane-err-utils';
import { ExponentialBackOff } from 'corvane-utils';

const MAX_REFUSAL_RETRIES = 2;
/** As in a tunnel or after a sleep. One attempt can take a minute, so that their number says little. */
const MAX_LOSS_MS = 5 * 60_000;

/** An attachment's download has a code of its own. */
const isDownloadLost = ({ code, cause }: BasicError) =>
  code === GlobalErrCode.DOWNLOAD_FILE_REQUEST_ERROR && cause !== undefined;

/** Waits `maxLossMs` for a lost connection, and gives up soon on what the service refuses. */
export async function retryWithBackOff<T>(
  request: () => Promise<EitherResult<T>>,
  signal: AbortSignal,
  maxLossMs = MAX_LOSS_MS,
): Promise<EitherResult<T>> {
  const backOff = new ExponentialBackOff({ baseTimeFactor: 250, maxIntervalTime: 4000 });
  let waitsUntil = Number.POSITIVE_INFINITY;
  let refusalCount = 0;
  for (;;) {
    const result = await request();
    if (result.isOk()) return result;
    const isLost = isConnectionLost(result.value) || isDownloadLost(result.value);
    // This clock stands still while the computer sleeps.
    const now = performance.now();
    if (isLost) waitsUntil = Math.min(waitsUntil, now + maxLossMs);
    const canRetry = isLost ? now < waitsUntil : refusalCount++ < MAX_REFUSAL_RETRIES;
    if (canRetry) await backOff.waitBackOff(signal);
    if (!canRetry || signal.aborted) return result;
  }
}
