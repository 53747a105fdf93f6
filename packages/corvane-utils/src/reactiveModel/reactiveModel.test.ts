/*
 * Tests the reactive models and their two helpers without a network. Counter stands in for a
 * concrete ReactiveModel, while mocks and controlled promises decide when each response arrives
 * and in which order. Many calls are deliberately not awaited, because the tests look at the state
 * between a request and its response. Waiting for a microtask or a zero timeout then lets queued
 * work run before the next check.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { createControlledPromise } from '../async/index.ts';
import {
  getProgressiveLoadModel,
  getReactiveValueUntil,
  type ListPage,
  ReactiveModel,
  SimpleFetchDataReactiveModel,
  SimpleListReactiveModel,
} from './index.ts';

/**
 * The smallest concrete model: it stores a number and shows a text. The deactivate spy counts how
 * often the model stops itself, and finish opens the protected complete to the tests.
 */
class Counter extends ReactiveModel<number, string> {
  readonly deactivate = vi.fn();

  constructor() {
    super({ initValue: 0, modelTransformer: (count) => `${count} items` });
  }

  finish() {
    this.complete();
  }
}

const failure = err({ code: 'FAILED', reason: 'It failed.' });

// Runs even if the time-out test fails halfway, so its fake timers can't leak into the tests that
// wait on real ones.
afterEach(() => {
  vi.useRealTimers();
});

describe('ReactiveModel', () => {
  it('shows every stored value, transformed, to its readers and listeners', () => {
    const model = new Counter();
    const listener = vi.fn();
    const leave = model.onUpdate(listener);
    // The same function a second time is a subscription of its own. The first setValue therefore
    // calls it twice, and the second, after one has left, once: three calls in all, although the
    // stored value stays 1.
    model.onUpdate(listener);
    expect([model.originValue, model.value]).toEqual([0, '0 items']);

    model.setValue(1);
    leave();
    model.setValue(1);
    expect(listener.mock.calls).toEqual([['1 items'], ['1 items'], ['1 items']]);
    expect([model.originValue, model.value]).toEqual([1, '1 items']);
  });

  it('tells once that it has completed', () => {
    const model = new Counter();
    const listener = vi.fn();
    model.onComplete(listener);
    // Unsubscribed at once by the trailing call, so this listener fails the test if it is still
    // reached.
    model.onComplete(vi.fn(() => expect.unreachable()))();
    expect(model.isComplete).toBe(false);
    model.finish();
    model.finish();
    expect(model.isComplete).toBe(true);
    expect(listener).toHaveBeenCalledTimes(1);
  });

  it('stops when nobody holds it any more, neither a listener nor a cache', async () => {
    const free = new Counter();
    const leave = free.onUpdate(vi.fn());
    leave();
    // Subscribes before the microtask queued by leave has run. That check then finds one listener
    // and lets the model go on.
    const leaveLater = free.onUpdate(vi.fn());
    await Promise.resolve();
    expect(free.deactivate).not.toHaveBeenCalled();
    leaveLater();
    await Promise.resolve();
    expect(free.deactivate).toHaveBeenCalledTimes(1);

    const cached = new Counter();
    cached.isDropFromCache = false;
    cached.onUpdate(vi.fn())();
    const leaveCached = cached.onUpdate(vi.fn());
    await Promise.resolve();
    // Dropping the model queues a check as well, but leaveCached is still outstanding, so the
    // model stops only after that.
    cached.dropFromCache();
    await Promise.resolve();
    expect(cached.deactivate).not.toHaveBeenCalled();
    leaveCached();
    await Promise.resolve();
    expect(cached.deactivate).toHaveBeenCalledTimes(1);
  });
});

describe('SimpleFetchDataReactiveModel', () => {
  it('applies only the latest response, and hides old data unless the reload is silent', async () => {
    const first = createControlledPromise<EitherResult<string>>();
    const fetch = vi.fn(async (): Promise<EitherResult<string>> => ok('second'));
    // Answers the fetch that the constructor starts. The reload below gets 'second' and a newer
    // ticket, so 'first' arrives with an expired one and is ignored.
    fetch.mockReturnValueOnce(first.promise);
    const stop = vi.fn();
    const model = new SimpleFetchDataReactiveModel({ fetch, startReactive: () => stop });
    expect(model.value).toEqual({ isLoading: true });
    await model.reload();
    await first.resolve(ok('first'));
    expect(model.value).toEqual({ isLoading: false, value: 'second' });

    fetch.mockResolvedValueOnce(failure);
    const silent = model.reload({ isSilent: true });
    expect(model.value).toEqual({ isLoading: false, value: 'second' });
    await silent;
    expect(model.value).toEqual({ isLoading: false, error: failure.value });
    // The loading state is set before reload first awaits, so it is visible without waiting for
    // the response.
    void model.reload();
    expect(model.value).toEqual({ isLoading: true });

    model.deactivate();
    expect(stop).toHaveBeenCalledTimes(1);
  });
});

describe('SimpleListReactiveModel', () => {
  /** Pages of two numbers each; every response waits until the test resolves it. */
  function pagedList() {
    // Entries stand in the order of the requests, not of the pages: a page requested again gets a
    // new entry.
    const requests: { page: number; response: (error?: typeof failure) => Promise<void> }[] = [];
    const request = (page: number) => () => {
      const { promise, resolve } = createControlledPromise<EitherResult<ListPage<number>>>();
      // Page 2 holds 3 and 4, for example. Page 3 has no loadMore, which ends the list at six
      // items.
      const data = [page * 2 - 1, page * 2];
      const loadMore = page < 3 ? request(page + 1) : undefined;
      requests.push({
        page,
        response: async (error) => {
          await resolve(error ?? ok({ data, total: 6, loadMore }));
          // Lets the model apply the response.
          await new Promise((done) => setTimeout(done));
        },
      });
      return promise;
    };
    const model = new SimpleListReactiveModel({ getList: request(1) });
    return { model, requests };
  }

  it('grows page by page, up to the last one', async () => {
    const { model, requests } = pagedList();
    void model.reload();
    // These are indexes into requests. Each round answers the open request and asks for the next
    // page; in the last round loadMore is undefined and nothing is called.
    for (const page of [0, 1, 2]) {
      await requests[page]?.response();
      void model.value.loadMore?.();
    }
    expect(model.value).toEqual({ isLoading: false, data: [1, 2, 3, 4, 5, 6], total: 6 });
  });

  it('requests a page once, and again after it failed', async () => {
    const { model, requests } = pagedList();
    void model.reload();
    await requests[0]?.response();
    void model.value.loadMore?.();
    // Made while the first call is still pending, this one adds no request. After the failure the
    // model keeps its items and the same loadMore, so the third call asks for page 2 again.
    void model.value.loadMore?.();
    await requests[1]?.response(failure);
    expect(model.value).toMatchObject({ data: [1, 2], total: 6, error: failure.value });
    void model.value.loadMore?.();
    await requests[2]?.response();
    expect(model.value.data).toEqual([1, 2, 3, 4]);
    expect(requests.map(({ page }) => page)).toEqual([1, 2, 2]);
  });

  it('ignores the next page of a list that was replaced', async () => {
    const { model, requests } = pagedList();
    void model.reload();
    await requests[0]?.response();
    const outdated = model.value.loadMore;
    // A silent reload keeps isLoading and data but drops total and loadMore. The outdated function
    // no longer matches the one in the state, so calling it sends nothing, neither before the new
    // first page arrives nor after.
    void model.reload({ silent: true });
    expect(model.value).toEqual({ isLoading: false, data: [1, 2] });
    await outdated?.();
    await requests[1]?.response();
    await outdated?.();
    expect(model.value).toMatchObject({ isLoading: false, data: [1, 2], total: 6 });
    expect(requests.map(({ page }) => page)).toEqual([1, 1]);
  });

  it('holds nothing but the error after a failed first page', async () => {
    const { model, requests } = pagedList();
    void model.reload();
    await requests[0]?.response(failure);
    expect(model.value).toEqual({ isLoading: false, error: failure.value });
  });
});

describe('getReactiveValueUntil', () => {
  it('returns the first value that passes', async () => {
    const model = new Counter();
    expect((await getReactiveValueUntil(model, (value) => value === '0 items')).value).toBe(
      '0 items',
    );
    // The texts are compared character by character: '0 items' is below '1', while '1 items' is
    // above it because it is longer. The listener is in place before this call returns, so the
    // updates below reach it.
    const waiting = getReactiveValueUntil(model, (value) => value > '1', { timeoutMS: 1000 });
    model.setValue(1);
    model.setValue(2);
    // The values for 2 and 3 pass the test too, but the promise is already settled with the first
    // match.
    model.setValue(3);
    expect((await waiting).value).toBe('1 items');
  });

  it('times out, even with a timeout of 0', async () => {
    // Has to come before the call, so that the timer it starts is a fake one. A timeout of 0 still
    // starts a timer, since only undefined means waiting without limit.
    vi.useFakeTimers();
    const waiting = getReactiveValueUntil(new Counter(), () => false, { timeoutMS: 0 });
    vi.advanceTimersByTime(0);
    expect((await waiting).value).toEqual({
      code: GlobalErrCode.GET_REACTIVE_MODEL_VALUE_TIMEOUT,
      reason: 'Reactive Model did not react to predicated value within 0ms',
    });
  });
});

describe('getProgressiveLoadModel', () => {
  // Each page has 20 items that repeat its cursor, and the next cursor is one higher.
  const page = (cursor: number, hasMore = true) =>
    ok({ list: Array.from({ length: 20 }, () => cursor), hasMore, nextCursor: cursor + 1 });

  it('loads pages until it has as many items as wanted', async () => {
    const fetchOnce = vi.fn(async (cursor: number) => page(cursor, cursor < 4));
    const onUpdate = vi.fn();
    const { load } = getProgressiveLoadModel({
      fetchOnce,
      initCursor: 1,
      onUpdate,
      targetLoadSize: 50,
    });
    load();
    // Returns at once, because the first load has already set isLoading.
    load();
    await vi.waitFor(() => expect(onUpdate.mock.lastCall?.[0].isLoading).toBe(false));
    // The 0 is the loading state. Of 50 wanted items, 30 are missing after the first page and 10
    // after the second; the third covers them, so loading stops at 60.
    expect(onUpdate.mock.calls.map(([{ list }]) => list.length)).toEqual([0, 20, 40, 60]);
    // Page 4 says there is no more, so this load ends with 20 items although 50 are wanted, and
    // the load after it requests nothing.
    load();
    await vi.waitFor(() => expect(onUpdate.mock.lastCall?.[0].hasMore).toBe(false));
    load();
    expect(fetchOnce.mock.calls).toEqual([[1], [2], [3], [4]]);
  });

  it('requests a failed page again, and reports nothing once it is deactivated', async () => {
    const fetchOnce = vi.fn(
      async (cursor: number): Promise<ReturnType<typeof page> | typeof failure> => page(cursor),
    );
    // A failure leaves the cursor where it was, so the next load asks for 1 again, and its success
    // builds a state without the error.
    fetchOnce.mockResolvedValueOnce(failure);
    const onUpdate = vi.fn();
    const options = { fetchOnce, initCursor: 1, onUpdate, targetLoadSize: 1 };
    const { load, deactivate } = getProgressiveLoadModel(options);
    load();
    await vi.waitFor(() => expect(onUpdate.mock.lastCall?.[0].error).toEqual(failure.value));
    load();
    await vi.waitFor(() => expect(onUpdate.mock.lastCall?.[0].list).toHaveLength(20));
    expect(onUpdate.mock.lastCall?.[0].error).toBeUndefined();

    load();
    // The request for cursor 2 is already out. Its response is dropped, so the last reported state
    // stays the loading one.
    deactivate();
    await new Promise((resolve) => setTimeout(resolve));
    expect(fetchOnce.mock.calls).toEqual([[1], [1], [2]]);
    expect(onUpdate.mock.lastCall?.[0].isLoading).toBe(true);
  });
});
