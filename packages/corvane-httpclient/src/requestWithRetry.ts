import type { BasicError, EitherResult } from 'corvane-err-utils';

export interface RequestWithRetryOptions<P, T, E extends BasicError> {
  /** Returns what the request needs, such as the access token. */
  prepare: () => Promise<EitherResult<P, E>>;
  /** Retries after a failure, with what the failed request was sent with. */
  prepareOnRetry: (refused?: P) => Promise<EitherResult<P, E>>;
  /** Sends the request; `shouldRetry` says that a new preparation may help. */
  request: (prepared: P) => Promise<{ result: EitherResult<T, E>; shouldRetry?: boolean }>;
  /** Whether a failed preparation is worth another try; always when absent. */
  shouldRetryPrepare?: (error: E) => boolean;
  /** When the second preparation fails, return its failure in place of the request's. */
  returnRefreshError?: boolean;
}

/** Prepares and sends a request, and repeats it at most once, with a new preparation. */
export async function requestWithRetry<P, T, E extends BasicError = BasicError>({
  prepare,
  prepareOnRetry,
  request,
  shouldRetryPrepare = () => true,
  returnRefreshError = false,
}: RequestWithRetryOptions<P, T, E>): Promise<EitherResult<T, E>> {
  let prepared = await prepare();
  if (prepared.isErr() && shouldRetryPrepare(prepared.value)) prepared = await prepareOnRetry();
  if (prepared.isErr()) return prepared;

  const first = await request(prepared.value);
  if (first.result.isOk() || !first.shouldRetry) return first.result;

  const renewed = await prepareOnRetry(prepared.value);
  if (renewed.isErr()) return returnRefreshError ? renewed : first.result;
  return (await request(renewed.value)).result;
}
