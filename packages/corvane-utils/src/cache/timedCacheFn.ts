import { startTimer } from '../async/startTimer.ts';

/**
 * Keeps the response of a call for as long as the response itself says; 0 or nothing keeps it not.
 * This client uses `createLRUCachePromiseFn`.
 */
export function createTimedCacheFn<T>({
  fn,
  resolveExpiresInMs,
}: {
  fn: () => Promise<T>;
  resolveExpiresInMs: (result: T) => number | undefined;
}): () => Promise<T> {
  let cached: Promise<T> | undefined;
  const forget = () => {
    cached = undefined;
  };

  async function keepFor(call: Promise<T>): Promise<T> {
    try {
      const result = await call;
      const expiresInMs = resolveExpiresInMs(result);
      if (expiresInMs) startTimer(forget, expiresInMs);
      else forget();
      return result;
    } catch (error) {
      forget();
      throw error;
    }
  }

  return () => {
    cached ??= keepFor(fn());
    return cached;
  };
}
