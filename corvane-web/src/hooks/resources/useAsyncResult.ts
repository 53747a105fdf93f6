import { type BasicError, type EitherResult, mayWorkLater } from 'corvane-err-utils';
import { readWithRetries } from 'corvane-utils';
import { useCallback, useEffect, useState } from 'react';
import { useRetryWhenOnline } from '../host/useRetryWhenOnline.ts';

type Request<Data> = () => Promise<EitherResult<Data>>;

/**
 * Sends a memoised request, and another one when it changes or `reload` is called. The result is
 * never that of an earlier request. Without a request it counts as loading. What has failed, but may work
 * later, is sent again by itself.
 */
export function useAsyncResult<Data>(request: Request<Data> | undefined): {
  isLoading: boolean;
  result?: EitherResult<Data>;
  /** The value or the error of `result`. */
  data?: Data;
  error?: BasicError;
  reload: () => void;
} {
  const [attempt, setAttempt] = useState(0);
  const [finished, setFinished] = useState<{
    request: Request<Data>;
    attempt: number;
    result: EitherResult<Data>;
  }>();

  useEffect(() => {
    if (!request) return;
    const unmounted = new AbortController();
    const { signal } = unmounted;
    const show = (result: EitherResult<Data>) =>
      signal.aborted || setFinished({ request, attempt, result });
    void readWithRetries(request, { signal, onFailure: show }).then(show);
    return () => unmounted.abort();
  }, [request, attempt]);

  const reload = useCallback(() => setAttempt((last) => last + 1), []);
  const isCurrent = finished?.request === request && finished?.attempt === attempt;
  const result = isCurrent ? finished?.result : undefined;
  const error = result?.isErr() ? result.value : undefined;
  useRetryWhenOnline(error && mayWorkLater(error) ? reload : undefined);
  return {
    isLoading: !result,
    result,
    data: result?.isOk() ? result.value : undefined,
    error,
    reload,
  };
}
