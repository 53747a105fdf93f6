import {
  type BasicError,
  type EitherResult,
  GlobalErrCode,
  isConnectionLost,
} from 'corvane-err-utils';
import { ExponentialBackOff } from 'corvane-utils';

const MAX_REFUSAL_RETRIES = 2;
/** Some minutes without a connection, as in a tunnel or after a sleep. */
const MAX_LOST_RETRIES = 75;

/** An attachment's download has codes of its own. */
function isDownloadLost({ code, cause }: BasicError): boolean {
  return (
    (code === GlobalErrCode.DOWNLOAD_FILE_REQUEST_ERROR && cause !== undefined) ||
    ['http:502', 'http:503', 'http:504'].includes(code)
  );
}

/** Waits some minutes for a lost connection, and gives up soon on what the service refuses. */
export async function retryWithBackOff<T>(
  request: () => Promise<EitherResult<T>>,
  signal: AbortSignal,
): Promise<EitherResult<T>> {
  const backOff = new ExponentialBackOff({ baseTimeFactor: 250, maxIntervalTime: 4000 });
  let lostCount = 0;
  let refusalCount = 0;
  for (;;) {
    const result = await request();
    if (result.isOk()) return result;
    const isLost = isConnectionLost(result.value) || isDownloadLost(result.value);
    const canRetry = isLost ? lostCount++ < MAX_LOST_RETRIES : refusalCount++ < MAX_REFUSAL_RETRIES;
    if (canRetry) await backOff.waitBackOff(signal);
    if (!canRetry || signal.aborted) return result;
  }
}
