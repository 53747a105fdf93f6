import type { EitherResult } from 'corvane-err-utils';
import { LRUCache } from 'lru-cache';

type CacheKey = string | number;

export interface LRUCachePromiseFnOptions<Args extends unknown[], T> {
  promiseFn: (...args: Args) => Promise<EitherResult<T>>;
  calcCacheKeyFn: (...args: Args) => CacheKey;
  config: { maxSize: number; maxAgeMs?: number };
}

/**
 * Keeps the successes of a call by key: the most recently used ones, and up to an age, if there is one,
 * that counts from the start of the call. Callers of one key share a call under way.
 */
export function createLRUCachePromiseFn<Args extends unknown[], T>({
  promiseFn,
  calcCacheKeyFn,
  config,
}: LRUCachePromiseFnOptions<Args, T>): (...args: Args) => Promise<EitherResult<T>> {
  const cache = createCache<Promise<EitherResult<T>>>(config);

  return (...args) => {
    const key = calcCacheKeyFn(...args);
    const cached = cache.get(key);
    if (cached) return cached;

    const call = promiseFn(...args);
    const forget = () => {
      if (cache.peek(key) === call) cache.delete(key);
    };
    cache.set(key, call);
    call.then((result) => result.isErr() && forget(), forget);
    return call;
  };
}

interface ControlledEntry<T> {
  call: Promise<EitherResult<T>>;
  success?: T;
}

/**
 * The same, with functions to delete entries; an entry's age counts from the arrival of its
 * response.
 */
export function createControlledLRUCachePromiseFn<Args extends unknown[], T>({
  promiseFn,
  calcCacheKeyFn,
  config,
}: LRUCachePromiseFnOptions<Args, T>): {
  request: (...args: Args) => Promise<EitherResult<T>>;
  /** Forgets one key, or every response that the test picks. */
  deleteCache: (target: CacheKey | ((success: T) => boolean)) => void;
  resetCache: () => void;
} {
  const cache = createCache<ControlledEntry<T>>(config);

  function start(key: CacheKey, args: Args) {
    const entry: ControlledEntry<T> = { call: promiseFn(...args) };
    const settle = (result?: EitherResult<T>) => {
      // An entry that was deleted meanwhile must not come back with its old response.
      if (cache.peek(key, { allowStale: true }) !== entry) return;
      if (result?.isOk()) cache.set(key, { call: entry.call, success: result.value });
      else cache.delete(key);
    };
    cache.set(key, entry);
    entry.call.then(settle, () => settle());
    return entry.call;
  }

  return {
    request: (...args) => {
      const key = calcCacheKeyFn(...args);
      return cache.get(key)?.call ?? start(key, args);
    },
    deleteCache: (target) => {
      if (typeof target !== 'function') {
        cache.delete(target);
        return;
      }
      for (const [key, { success }] of [...cache.entries()]) {
        if (success && target(success)) cache.delete(key);
      }
    },
    resetCache: () => cache.clear(),
  };
}

function createCache<Value extends object>({
  maxSize,
  maxAgeMs,
}: LRUCachePromiseFnOptions<never, never>['config']) {
  // The wall clock, since the other one stands still while the computer sleeps.
  return new LRUCache<CacheKey, Value>({
    max: maxSize,
    ttl: maxAgeMs,
    ttlResolution: 0,
    perf: Date,
  });
}
