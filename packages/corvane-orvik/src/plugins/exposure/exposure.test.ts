/*
 * Checks the parts of the exposure code that need no page: the order in which the bus delivers,
 * the times at which a throttled function runs, and how listeners are named or refused. Timers and
 * clock are faked for each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { findConfigError, getListenerToken } from './Listener.ts';
import { EventType, PubSub } from './PubSub.ts';
import { throttle } from './throttle.ts';

// The clock must not start at 0, which `throttle` takes to mean that it hasn't run yet.
beforeEach(() => void vi.useFakeTimers({ now: 1000 }));
afterEach(() => void vi.useRealTimers());

it('delivers events after the publisher, to those who then listen', async () => {
  const bus = new PubSub();
  const heard: unknown[] = [];
  const first = (...args: unknown[]) => {
    heard.push(['first', ...args]);
    bus.unsubscribe(EventType.DOM_CHANGE, second);
  };
  const second = () => void heard.push('second');
  // Published before anyone subscribes, yet heard, since handlers are read in the microtask.
  bus.publish(EventType.DOM_CHANGE, 1);
  bus.subscribe(EventType.DOM_CHANGE, first);
  bus.subscribe(EventType.DOM_CHANGE, second);
  bus.subscribeOnce(EventType.DOM_CHANGE, () => void heard.push('once'));
  // Both one-time handlers have the same source text, so the first to run unsubscribes both. This
  // one is still heard because delivery goes on over the old array; `second` is for the same
  // reason.
  bus.subscribeOnce(EventType.DOM_CHANGE, () => void heard.push('once too'));
  expect(heard).toEqual([]);
  await Promise.resolve();
  expect(heard).toEqual([['first', 'DOM_CHANGE', 1], 'second', 'once', 'once too']);
  heard.length = 0;
  bus.publish(EventType.DOM_CHANGE, 2);
  await Promise.resolve();
  expect(heard).toEqual([['first', 'DOM_CHANGE', 2]]);
});

it.each([
  ['at both ends', {}, [1, 3], [0, 200]],
  ['at the start only', { trailing: false }, [1], [0]],
  ['at the end only', { leading: false }, [3], [200]],
])('throttles %s', (_title, options, values, times) => {
  const calls: [number, number][] = [];
  const run = throttle((n: number) => calls.push([n, Date.now() - 1000]), 200, options);
  // The calls come at 0, 50 and 120 ms. With both ends on, 1 runs at once and 3, the latest, at
  // 200.
  run(1);
  vi.advanceTimersByTime(50);
  run(2);
  vi.advanceTimersByTime(70);
  run(3);
  vi.advanceTimersByTime(1000);
  expect(calls).toEqual(values.map((value, index) => [value, times[index]]));
  run(4);
  run(5);
  run.cancel();
  vi.advanceTimersByTime(1000);
  expect(calls.map(([value]) => value)).not.toContain(5);
});

it('names listeners, and refuses those that can select nothing', () => {
  const onExposure = () => undefined;
  const counts = new Map<string, number>();
  const getToken = (config: object) => getListenerToken({ onExposure, ...config }, counts);
  // The doubled arrow leaves the function without a name, which brings in the fallback
  // `selectorFunc`.
  expect([
    getToken({ selector: '.a' }),
    getToken({ selector: '.a' }),
    getToken({ selector: '.a', rootSelector: '#b' }),
    getToken({ selectorFunc: (() => () => [])() }),
  ]).toEqual(['.a_exp_1', '.a_exp_2', '.a#b__exp_1', 'selectorFunc_exp_1']);
  expect(findConfigError({ onExposure })).toMatch('必须有一个');
  const wrong = { onExposure, selector: '.a', selectorFunc: '.b' as never };
  expect(findConfigError(wrong)).toMatch('类型应该为函数');
});
