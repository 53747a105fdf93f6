import {
  type BasicError,
  type EitherResult,
  GlobalErrCode,
  isServiceUnreachable,
} from 'corvane-err-utils';

/** After a timeout, the user has waited long enough. */
const isLost = (error: BasicError) =>
  isServiceUnreachable(error) && error.code !== GlobalErrCode.REQUEST_TIMEOUT;

/**
 * Sends a request again if its response got lost, so that nobody reads of a failure that was none. Only
 * for requests that do no more when the service handles them twice.
 */
export async function resendIfLost<T, E extends BasicError>(
  send: () => Promise<EitherResult<T, E>>,
): Promise<{ result: EitherResult<T, E>; isRepeated: boolean }> {
  const result = await send();
  const isRepeated = result.isErr() && isLost(result.value);
  return { result: isRepeated ? await send() : result, isRepeated };
}
