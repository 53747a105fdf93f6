/*
 * Exercises the caches with a fake clock and counts how often the wrapped call really runs. Where
 * the order of responses matters, the calls are resolved by hand, so that a response can arrive
 * after its entry was deleted or replaced. Comparing promises with `toBe` shows that callers share
 * one call and don't merely get equal results.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createControlledPromise } from '../async/index.ts';
import {
  createControlledLRUCachePromiseFn,
  createLRUCachePromiseFn,
  createObjWithCache,
  createSingletonCachePromiseFn,
  createSingletonCachePromiseFnWithControl,
  createTimedCacheFn,
} from './index.ts';

const failure = err({ code: 'FAILED', reason: 'It failed.' });
/**
 * So small that a third key pushes one out, and 1000 ms are quickly passed.
 */
const config = { maxSize: 2, maxAgeMs: 1000 };

beforeEach(() => {
  // This replaces `Date` too, from which the LRU caches take the age of their entries.
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

/** A request that the test resolves by hand, in call order. */
function manuallyResolved<T>() {
  const responses: ((result: EitherResult<T>) => Promise<void>)[] = [];
  const request = vi.fn((_key: string) => {
    const { promise, resolve } = createControlledPromise<EitherResult<T>>();
    responses.push(resolve);
    return promise;
  });
  return {
    request,
    // Calls count from 0 in the order they were started, whatever their key.
    response: (index: number, result: EitherResult<T>) => responses[index]?.(result),
  };
}

describe('createTimedCacheFn', () => {
  it('keeps a response as long as the response says', async () => {
    // The call is recorded before its body runs, so the first one returns 1. That number then
    // picks its lifetime below.
    const fn = vi.fn(async () => fn.mock.calls.length);
    // 2,592,000,000 ms is more than a single `setTimeout` can hold (2,147,483,647), so this
    // lifetime works only if the wait is split.
    const month = 30 * 24 * 3600_000;
    const lifetimes = [0, 500, month];
    const read = createTimedCacheFn({ fn, resolveExpiresInMs: (count) => lifetimes[count - 1] });

    // Even a response with lifetime 0 is shared by those who ask while it is under way; only the
    // next read calls again.
    expect(await Promise.all([read(), read()])).toEqual([1, 1]);
    expect(await read()).toBe(2);
    vi.advanceTimersByTime(499);
    expect(await read()).toBe(2);
    vi.advanceTimersByTime(1);
    expect(await read()).toBe(3);
    vi.advanceTimersByTime(month - 1);
    expect(await read()).toBe(3);
    vi.advanceTimersByTime(1);
    expect(await read()).toBe(4);
  });
});

describe('createSingletonCachePromiseFn', () => {
  it('keeps a success and retries after a failure', async () => {
    const request = vi.fn(async (): Promise<EitherResult<string>> => ok('found'));
    // Only the first call fails; later ones find something.
    request.mockResolvedValueOnce(failure);
    const read = createSingletonCachePromiseFn(request);
    // Both readers share the failed call. The retry is the second request, and the last read takes
    // its success from the cache.
    expect((await Promise.all([read(), read()])).every((result) => result.isErr())).toBe(true);
    expect((await read()).value).toBe('found');
    expect((await read()).value).toBe('found');
    expect(request).toHaveBeenCalledTimes(2);
  });

  it('keeps the call that followed a reset when the earlier one fails late', async () => {
    const { request, response } = manuallyResolved<string>();
    const { fn, resetCache } = createSingletonCachePromiseFnWithControl(() => request(''));
    const early = fn();
    resetCache();
    const late = fn();
    // The first call fails when the slot already holds the second, which must survive.
    await response(0, failure);
    expect((await early).isErr()).toBe(true);
    expect(fn()).toBe(late);
  });
});

describe('createLRUCachePromiseFn', () => {
  it('forgets by use and by age, which reading does not renew', async () => {
    const request = vi.fn(async (key: string): Promise<EitherResult<string>> => ok(key));
    const read = createLRUCachePromiseFn({
      promiseFn: request,
      calcCacheKeyFn: (key) => key,
      config,
    });
    await Promise.all([read('a'), read('a'), read('b')]);
    // Reading "a" leaves "b" as the least recently used key, so "c" pushes out "b", and reading
    // "b" again costs a fourth request.
    await read('a');
    await read('c');
    expect(request).toHaveBeenCalledTimes(3);
    await read('b');
    expect(request).toHaveBeenCalledTimes(4);

    vi.advanceTimersByTime(600);
    await read('c');
    // "c" is now 1200 ms old. The read at 600 ms did not renew it, so a fifth request is due.
    vi.advanceTimersByTime(600);
    await read('c');
    expect(request).toHaveBeenCalledTimes(5);
  });

  it('keeps no failure', async () => {
    const request = vi.fn(async (): Promise<EitherResult<string>> => failure);
    const read = createLRUCachePromiseFn({ promiseFn: request, calcCacheKeyFn: () => 1, config });
    await read();
    await read();
    expect(request).toHaveBeenCalledTimes(2);
  });
});

describe('createControlledLRUCachePromiseFn', () => {
  it('never brings back what was deleted while its response was on the way', async () => {
    const { request, response } = manuallyResolved<string>();
    const cache = createControlledLRUCachePromiseFn({
      promiseFn: request,
      calcCacheKeyFn: (key: string) => key,
      config,
    });
    cache.request('a');
    cache.deleteCache('a');
    // The entry is gone by now, so this success must not be stored.
    await response(0, ok('old'));

    cache.request('a');
    cache.resetCache();
    const latest = cache.request('a');
    // Call 1 was started before the reset. Its failure must not remove the entry of call 2, which
    // has the same key.
    await response(1, failure);
    await response(2, ok('new'));
    expect((await latest).value).toBe('new');
    expect(cache.request('a')).toBe(latest);
    expect(request).toHaveBeenCalledTimes(3);
  });

  it('deletes the responses that a test picks, not the pending ones, and counts age from arrival', async () => {
    const { request, response } = manuallyResolved<{ id: string }>();
    const cache = createControlledLRUCachePromiseFn({
      promiseFn: request,
      calcCacheKeyFn: (key: string) => key,
      config,
    });
    cache.request('a');
    cache.request('b');
    vi.advanceTimersByTime(900);
    // "a" arrives at 900 ms, and its age counts from here. At 1850 ms it is 950 ms old and still
    // valid.
    await response(0, ok({ id: 'a' }));
    vi.advanceTimersByTime(50);
    // "b" has no response yet, so the test has nothing to examine and the entry stays.
    cache.deleteCache(({ id }) => id === 'b');
    vi.advanceTimersByTime(900);
    cache.request('a');
    expect(request).toHaveBeenCalledTimes(2);

    // The pending "b" has been there for 1850 ms, counted from its start, so it has expired and is
    // requested anew.
    cache.request('b');
    // Removes "a", which has a response, but not the new call for "b". So only "a" is requested
    // again.
    cache.deleteCache(() => true);
    cache.request('a');
    cache.request('b');
    expect(request.mock.calls).toEqual([['a'], ['b'], ['b'], ['a']]);
  });
});

describe('createObjWithCache', () => {
  it('creates its object once', () => {
    const dispose = vi.fn();
    const { createObj, dispose: disposeObj } = createObjWithCache(() => ({ value: {}, dispose }));
    // Nothing has been created yet, so there is nothing to dispose.
    disposeObj();
    expect(dispose).not.toHaveBeenCalled();
    const created = createObj();
    disposeObj();
    expect(dispose).toHaveBeenCalledTimes(1);
    // Disposing does not empty the cache: the same object is handed out afterwards.
    expect(createObj()).toBe(created);
  });
});
