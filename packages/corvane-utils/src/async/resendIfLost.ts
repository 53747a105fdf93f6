import {
  type BasicError,
  type EitherResult,
  isRefusal,
  isResponseLost,
  isTimeout,
  mayHaveArrived,
} from 'corvane-err-utils';

/** The last one comes after a pause, in which a short outage may end. */
const pausesMs = [0, 500];

/** Whoever has waited for so long, as after a sleep, may have changed the same thing elsewhere. */
const longestMs = 60_000;

interface Options {
  /** Goes on up to this time, in epoch milliseconds. */
  until?: number;
  canResend?: () => boolean;
}

/** Like `resendIfLost`, and tells whether the request was sent more than once. */
export async function resendAndCount<T, E extends BasicError>(
  send: () => Promise<EitherResult<T, E>>,
  { until = 0, canResend = () => true }: Options = {},
): Promise<{ result: EitherResult<T, E>; isRepeated: boolean }> {
  const startedAt = Date.now();
  for (let repetitions = 0; ; repetitions++) {
    const result = await send();
    const isFinal = result.isOk() || !isResponseLost(result.value);
    const isGivenUp =
      repetitions >= pausesMs.length ||
      Date.now() - startedAt >= longestMs ||
      (result.isErr() && isTimeout(result.value));
    if (isFinal || (isGivenUp && Date.now() >= until)) {
      return { result, isRepeated: repetitions > 0 };
    }
    const pauseMs = pausesMs[repetitions] ?? pausesMs.at(-1);
    if (pauseMs) await new Promise((resolve) => setTimeout(resolve, pauseMs));
    if (!canResend()) return { result, isRepeated: repetitions > 0 };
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

/** A service that is overrun needs a moment. */
const overrunPauseMs = 500;

/** Sends a read once more unless the service has responded that it can't succeed. */
export async function readAgainIfLost<T, E extends BasicError>(
  read: () => Promise<EitherResult<T, E>>,
): Promise<EitherResult<T, E>> {
  const response = await read();
  if (response.isOk()) return response;
  const { value: error } = response;
  if (isRefusal(error) || !mayHaveArrived(error) || isTimeout(error)) return response;
  // Somebody may be waiting for the news that there is no connection.
  if (error.httpStatus) await new Promise((resolve) => setTimeout(resolve, overrunPauseMs));
  return read();
}

/** Sends a write once more if the service had too much to do to begin with it. */
export async function writeAgainIfOverrun<T, E extends BasicError>(
  write: () => Promise<EitherResult<T, E>>,
): Promise<EitherResult<T, E>> {
  const response = await write();
  if (response.isOk() || response.value.httpStatus !== 429) return response;
  await new Promise((resolve) => setTimeout(resolve, overrunPauseMs));
  return write();
}
