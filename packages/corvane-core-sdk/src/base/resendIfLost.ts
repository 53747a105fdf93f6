import {
  type BasicError,
  type EitherResult,
  GlobalErrCode,
  isServiceUnreachable,
  ok,
} from 'corvane-err-utils';
import { withoutValue } from './withoutValue.ts';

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

/** Removes again if the response got lost. What can't be found by then has been removed the first time. */
export async function removeDespiteLoss(
  remove: () => Promise<EitherResult<unknown>>,
): Promise<EitherResult<undefined>> {
  const { result, isRepeated } = await resendIfLost(remove);
  const isGone = isRepeated && result.isErr() && /notFound$/i.test(result.value.code);
  return isGone ? ok() : withoutValue(result);
}
