import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isServiceUnreachable,
} from 'corvane-err-utils';

const retryDelaysMs = [250, 1000, 4000];
/** Some minutes of a lost connection, after which a large file has to start from zero. */
const maxLostRetries = 75;

/** A service that responds with an error, such as 500, is not worth waiting for. */
export const isConnectionLost = (error: BasicError) =>
  isServiceUnreachable(error) && (error.httpStatus === undefined || error.httpStatus > 500);

/** Sends a file, or a part of one, again while the connection is lost or `canRetry` allows it. */
export async function sendWithRetries<Value>(
  send: () => Promise<EitherResult<Value>>,
  {
    canRetry = isConnectionLost,
    signal,
    onConnectionLost,
  }: {
    canRetry?: (error: BasicError) => boolean;
    signal: AbortSignal;
    onConnectionLost?: (() => void) | undefined;
  },
): Promise<EitherResult<Value>> {
  let lostCount = 0;
  // Counted apart: a service is often too busy at first when the connection is back.
  let refusedCount = 0;
  while (!signal.aborted) {
    const result = await send();
    if (result.isOk() || !canRetry(result.value)) return result;
    const isLost = isConnectionLost(result.value);
    const retryCount = isLost ? lostCount++ : refusedCount++;
    if (retryCount >= (isLost ? maxLostRetries : retryDelaysMs.length)) return result;
    if (isLost) onConnectionLost?.();
    const delayMs = retryDelaysMs[retryCount] ?? retryDelaysMs.at(-1);
    await new Promise((resolve) => setTimeout(resolve, delayMs));
  }
  return uploadCancelled();
}

/** Never reported: a cancelled upload doesn't call `onFinish`. */
export function uploadCancelled() {
  const code = GlobalErrCode.ATTACHMENT_UPLOAD_DISK_FILE_FAILED;
  return err({ code, reason: 'The upload was cancelled.' });
}
