import {
  type BasicError,
  type EitherResult,
  GlobalErrCode,
  isNotFound,
  isServiceUnreachable,
  ok,
} from 'corvane-err-utils';
import { createKeyedQueue } from 'corvane-utils';
import { withoutValue } from './withoutValue.ts';

/** Then the user has waited long enough, and the service may still be at it. */
export const isTimeout = ({ code, httpStatus }: BasicError) =>
  code === GlobalErrCode.REQUEST_TIMEOUT || httpStatus === 504;

/** The last one comes after a pause, in which a short outage may end. */
const pausesMs = [0, 500];

interface Options {
  /** Goes on up to this time, in epoch milliseconds. */
  until?: number;
}

/** Like `resendIfLost`, and tells whether the request was sent more than once. */
export async function resendAndCount<T, E extends BasicError>(
  send: () => Promise<EitherResult<T, E>>,
  { until = 0 }: Options = {},
): Promise<{ result: EitherResult<T, E>; isRepeated: boolean }> {
  for (let repetitions = 0; ; repetitions++) {
    const result = await send();
    const isFinal = result.isOk() || !isServiceUnreachable(result.value);
    const isGivenUp = repetitions >= pausesMs.length || (result.isErr() && isTimeout(result.value));
    if (isFinal || (isGivenUp && Date.now() >= until)) {
      return { result, isRepeated: repetitions > 0 };
    }
    const pauseMs = pausesMs[repetitions] ?? pausesMs.at(-1);
    if (pauseMs) await new Promise((resolve) => setTimeout(resolve, pauseMs));
  }
}

/**
 * Sends a request again if its response got lost, so that nobody reads of a failure that was none. Only
 * for requests that do no more when the service handles them twice.
 */
export async function resendIfLost<T, E extends BasicError>(
  send: () => Promise<EitherResult<T, E>>,
  options?: Options,
): Promise<EitherResult<T, E>> {
  return (await resendAndCount(send, options)).result;
}

/** One queue per account: by the request client, which lives as long as the account's SDK. */
const queues = new WeakMap<object, ReturnType<typeof createKeyedQueue>>();

/**
 * Like `resendIfLost`, for what the user can change again at once: changes with a common target wait for
 * each other, since one that is sent again would undo the next one.
 */
export function resendInTurn<T>(
  { requestClient }: { requestClient: object },
  targets: string | readonly string[],
  send: () => Promise<EitherResult<T>>,
): Promise<EitherResult<T>> {
  const queue = queues.get(requestClient) ?? createKeyedQueue();
  queues.set(requestClient, queue);
  return queue(targets, () => resendIfLost(send));
}

/** Removes again if the response got lost. What can't be found by then has been removed the first time. */
export async function removeDespiteLoss(
  remove: () => Promise<EitherResult<unknown>>,
): Promise<EitherResult<undefined>> {
  const { result, isRepeated } = await resendAndCount(remove);
  const isGone = isRepeated && result.isErr() && isNotFound(result.value);
  return isGone ? ok() : withoutValue(result);
}
