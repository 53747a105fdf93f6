import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isConnectionLost,
} from 'corvane-err-utils';

const retryDelaysMs = [250, 1000, 4000];
/** Some minutes of a lost connection, after which a large file has to start from zero. */
const maxLostRetries = 75;
/** A connection that is lost before it has sent much fails sooner. */
const longAttemptMs = 10_000;

/** Sends a file, or a part of one, again while the connection is lost or `canRetry` allows it. */
export async function sendWithRetries<Value>(
  send: () => Promise<EitherResult<Value>>,
  {
    canRetry = isConnectionLost,
    isServiceReachable,
    signal,
    onConnectionLost,
  }: {
    canRetry?: (error: BasicError) => boolean;
    /**
     * For a whole file: each long attempt is costly then, and a proxy that refuses the file looks like a
     * lost connection.
     */
    isServiceReachable?: (() => Promise<boolean>) | undefined;
    signal: AbortSignal;
    onConnectionLost?: (() => void) | undefined;
  },
): Promise<EitherResult<Value>> {
  let lostCount = 0;
  // Counted apart: a service is often too busy at first when the connection is back.
  let refusedCount = 0;
  while (!signal.aborted) {
    const startedAt = performance.now();
    const result = await send();
    if (result.isOk() || !canRetry(result.value)) return result;
    const isLong = performance.now() - startedAt > longAttemptMs;
    const isLost = isConnectionLost(result.value) && !(await isServiceReachable?.());
    const canWait = isLost && !(isServiceReachable && isLong);
    const retryCount = canWait ? lostCount++ : refusedCount++;
    if (retryCount >= (canWait ? maxLostRetries : retryDelaysMs.length)) return result;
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
