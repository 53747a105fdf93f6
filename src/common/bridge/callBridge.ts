import {
  deserializeResult,
  type EitherResult,
  err,
  GlobalErrCode,
  type SerializedResult,
} from 'corvane-err-utils';

/** Rebuilds the Result of a bridge method. A call that the bridge itself fails becomes an Err. */
export function callBridge<T>(call: Promise<SerializedResult<T>>): Promise<EitherResult<T>> {
  return call.then(deserializeResult, (cause) =>
    err({
      code: GlobalErrCode.REQUEST_CLIENT_PROXY_IPC_FAILED,
      reason: 'A call to the main process failed.',
      cause,
    }),
  );
}
