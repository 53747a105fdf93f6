import {
  type BasicError,
  type EitherResult,
  err,
  GlobalErrCode,
  isConnectionLost,
  isTimeout,
} from 'corvane-err-utils';

const retryDelaysMs = [250, 1000, 4000];

const maxRetries = {
  /** Some hours without a connection, which cost nothing. A large file would have to start from zero. */
  offline: 2700,
  /** Some minutes of a connection that comes and goes. */
  lost: 75,
  refused: retryDelaysMs.length,
};

/** Sends a file, or a part of one, again while the connection is lost or `canRetry` allows it. */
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
  async function findCause(error: BasicError): Promise<keyof typeof maxRetries> {
    if (!isConnectionLost(error)) return 'refused';
    if (!(await isServiceReachable())) return 'offline';
    // A gateway that responds for the service has let the file through.
    const isOutage = error.httpStatus !== undefined && !isTimeout(error);
    return isWholeFile && !isOutage ? 'refused' : 'lost';
  }

  // Counted apart: a service is often too busy at first when the connection is back.
  const counts = { offline: 0, lost: 0, refused: 0 };
  while (!signal.aborted) {
    const result = await send();
    if (result.isOk() || !canRetry(result.value)) return result;
    const cause = await findCause(result.value);
    const retryCount = counts[cause]++;
    if (retryCount >= maxRetries[cause]) return result;
    if (cause !== 'refused') onConnectionLost?.();
    const delayMs = retryDelaysMs[retryCount] ?? retryDelaysMs.at(-1);
    await new Promise((resolve) => setTimeout(resolve, delayMs));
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
