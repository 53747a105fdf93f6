import {
  type BasicError,
  type EitherResult,
  GlobalErrCode,
  isServiceUnreachable,
  ok,
} from 'corvane-err-utils';
import { isNotFound } from './isNotFound.ts';
import { withoutValue } from './withoutValue.ts';

/** After a timeout, the user has waited long enough. */
const isLost = (error: BasicError) =>
  isServiceUnreachable(error) && error.code !== GlobalErrCode.REQUEST_TIMEOUT;

/** The last one comes after a pause, in which a short outage may end. */
const pausesMs = [0, 500];

/**
 * Sends a request again if its response got lost, so that nobody reads of a failure that was none. Only
 * for requests that do no more when the service handles them twice.
 */
export async function resendIfLost<T, E extends BasicError>(
  send: () => Promise<EitherResult<T, E>>,
): Promise<{ result: EitherResult<T, E>; isRepeated: boolean }> {
  let result = await send();
  let isRepeated = false;
  for (const pauseMs of pausesMs) {
    if (result.isOk() || !isLost(result.value)) break;
    if (pauseMs) await new Promise((resolve) => setTimeout(resolve, pauseMs));
    result = await send();
    isRepeated = true;
  }
  return { result, isRepeated };
}

/** Removes again if the response got lost. What can't be found by then has been removed the first time. */
export async function removeDespiteLoss(
  remove: () => Promise<EitherResult<unknown>>,
): Promise<EitherResult<undefined>> {
  const { result, isRepeated } = await resendIfLost(remove);
  const isGone = isRepeated && result.isErr() && isNotFound(result.value);
  return isGone ? ok() : withoutValue(result);
}
