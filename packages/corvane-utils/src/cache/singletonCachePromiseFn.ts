import type { EitherResult } from 'corvane-err-utils';

/** Calls once and keeps the success; after a failure the next caller retries. */
export function createSingletonCachePromiseFn<T>(
  promiseFn: () => Promise<EitherResult<T>>,
): () => Promise<EitherResult<T>> {
  return createSingletonCachePromiseFnWithControl(promiseFn).fn;
}

/** The same, with a function that clears the cached success. */
export function createSingletonCachePromiseFnWithControl<T>(
  promiseFn: () => Promise<EitherResult<T>>,
): { fn: () => Promise<EitherResult<T>>; resetCache: () => void } {
  let cached: Promise<EitherResult<T>> | undefined;

  function start() {
    const call = promiseFn();
    const forget = () => {
      // After a reset, the slot may hold a later call.
      if (cached === call) cached = undefined;
    };
    call.then((result) => result.isErr() && forget(), forget);
    return call;
  }

  return {
    fn: () => {
      cached ??= start();
      return cached;
    },
    resetCache: () => {
      cached = undefined;
    },
  };
}
