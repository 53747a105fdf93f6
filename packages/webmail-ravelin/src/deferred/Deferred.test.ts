/*
 * Checks when callbacks run, how results, progress and cancellation travel along a chain, and how
 * the monitor ends overdue deferreds. Outcomes are mostly read with a helper that attaches
 * callbacks and returns at once; that works because a settled deferred calls back inside `then`.
 * Only native promises and `await` need asynchronous tests.
 */
import { describe, expect, test, vi } from 'vitest';
import { LogCollector } from '../log/LogCollector.ts';
import { Deferred } from './Deferred.ts';
import { DeferredMonitor } from './DeferredMonitor.ts';

/** The value or error that the deferred has right now. */
function resultOf(deferred: Deferred<unknown>): unknown {
  // Stays as it is unless one of the callbacks runs before `then` returns.
  let result: unknown = 'pending';
  deferred.then(
    (value) => {
      result = { value };
    },
    (error) => {
      result = { error };
    },
  );
  return result;
}

describe('callbacks', () => {
  test('run inside resolve, in order, and at once when the value is there already', () => {
    const deferred = new Deferred<number>();
    const calls: string[] = [];
    deferred.then((value) => void calls.push(`first ${value}`));
    deferred.then((value) => void calls.push(`second ${value}`));
    // The second `resolve` is ignored, so the late callback still gets 1.
    deferred.resolve(1).resolve(2);
    deferred.then((value) => void calls.push(`late ${value}`));
    expect(calls).toEqual(['first 1', 'second 1', 'late 1']);
  });

  test('a returned deferred is followed; a rejection that is handled becomes a value', () => {
    const step = new Deferred<string>();
    // The value is there already, so the callback runs inside `then` and the chain follows `step`
    // before any progress is reported.
    const chain = Deferred.when(1).then(() => step);
    const updates: unknown[] = [];
    chain.then(null, null, (update) => updates.push(update));
    step.progress('half');
    expect(resultOf(chain)).toBe('pending');
    step.resolve('done');
    expect(resultOf(chain)).toEqual({ value: 'done' });
    expect(updates).toEqual(['half']);

    const failed = Deferred.createRejectedDeferred('reason');
    // Without a handler for rejections the reason passes through. `always` and `otherwise` turn it
    // into a value, even when their callback returns undefined.
    expect(resultOf(failed.then(() => 1))).toEqual({ error: 'reason' });
    expect(resultOf(failed.always((error) => error))).toEqual({ value: 'reason' });
    expect(resultOf(failed.otherwise(() => undefined))).toEqual({ value: undefined });
  });

  test('an exception rejects the next deferred and is logged', () => {
    vi.spyOn(console, 'warn').mockImplementationOnce(() => undefined);
    // Empties the shared log, so that the entry read below is the one from this test.
    while (LogCollector.shiftLog());
    const error = new Error('failed');
    const chain = Deferred.when(1).then(() => {
      throw error;
    });
    expect(resultOf(chain)).toEqual({ error });
    // The deferred logs only the exception; the level is added by the collector.
    expect(LogCollector.shiftLog()).toEqual({ e: error, level: 'info' });
  });

  test('can be awaited', async () => {
    expect(await new Deferred<number>().resolve(3)).toBe(3);
    await expect(Deferred.createRejectedDeferred('no')).rejects.toBe('no');
  });
});

test('progress passes links without a callback, and stops at one that returns nothing', () => {
  const deferred = new Deferred();
  const seen: unknown[] = [];
  // The first link has no progress callback and passes the update on unchanged. In the next line
  // the first link's callback returns undefined, which ends the update there.
  deferred.then(() => 1).then(null, null, (update) => void seen.push(update));
  deferred.then(null, null, () => undefined).then(null, null, () => void seen.push('not reached'));
  deferred.progress('update');
  expect(seen).toEqual(['update']);
});

describe('when', () => {
  test('returns the callback’s own result for a plain value', () => {
    // With a callback and a plain value no deferred is made: the result is the number 4 itself.
    expect(Deferred.when(2, (value) => value * 2)).toBe(4);
    expect(resultOf(Deferred.when(2))).toEqual({ value: 2 });
    const deferred = new Deferred<number>();
    expect(Deferred.when(deferred)).toBe(deferred);
  });

  test('turns a promise into a deferred', async () => {
    const deferred = Deferred.when(Promise.resolve(2));
    expect(deferred).toBeInstanceOf(Deferred);
    expect(await deferred).toBe(2);
  });
});

describe('all', () => {
  test('keeps the shape and order of its items', () => {
    // The first item settles last, yet its result has to come first in the list and in the table.
    const late = new Deferred<string>();
    const list = Deferred.all([late, 'plain']);
    const table = Deferred.all({ late, plain: 1 });
    expect(resultOf(list)).toBe('pending');
    late.resolve('late');
    expect(resultOf(list)).toEqual({ value: ['late', 'plain'] });
    expect(resultOf(table)).toEqual({ value: { late: 'late', plain: 1 } });
    expect(resultOf(Deferred.all([]))).toEqual({ value: [] });
  });

  test('rejects with the first rejection; cancelling it cancels its items', () => {
    const pending = new Deferred();
    const failed = Deferred.createRejectedDeferred('failed');
    expect(resultOf(Deferred.all([pending, failed]))).toEqual({ error: 'failed' });
    // A failed item settles only the combined deferred; the other items go on.
    expect(pending.isFulfilled()).toBe(false);
    // Cancelling passes the reason to each item that is a deferred and skips the plain 1.
    Deferred.all([pending, 1]).cancel('stop');
    expect(resultOf(pending)).toEqual({ error: 'stop' });
  });
});

describe('cancel', () => {
  test('reaches the step that a chain waits for; later steps never run', () => {
    const canceler = vi.fn();
    const step = new Deferred({ cfg_canceler: canceler });
    const later = vi.fn();
    const chain = Deferred.when(1)
      .then(() => step)
      .then(later)
      .then(later);
    // The cancellation climbs from the last link to the first, which waits for `step` and hands
    // the reason to it. The rejection then comes back down past both `later` callbacks. Resolving
    // `step` afterwards changes nothing, as it is settled.
    chain.cancel('stop');
    step.resolve();
    expect(canceler).toHaveBeenCalledExactlyOnceWith('stop');
    expect(resultOf(chain)).toEqual({ error: 'stop' });
    expect(later).not.toHaveBeenCalled();
  });

  test('starts no later step, even when the running one recovers', () => {
    const step = new Deferred();
    const later = vi.fn();
    // The cancelled step recovers with "cleaned up", so the first link resolves. The next link was
    // marked as cancelled before that, so it doesn't run its callback and rejects with "stop".
    const chain = Deferred.when(1)
      .then(() => step.always(() => 'cleaned up'))
      .then(later)
      .then(later);
    chain.cancel('stop');
    expect(resultOf(chain)).toEqual({ error: 'stop' });
    expect(later).not.toHaveBeenCalled();
  });

  test('from inside a step, also cancels what the step returns', () => {
    const step = new Deferred();
    // Takes no part in the cancellation, so it has to be pending at the end.
    const chain: Deferred = new Deferred().then(() => undefined);
    const start = new Deferred();
    const running: Deferred = start.then(() => {
      // `start` is already settled here, so only `running` is rejected. `step` is returned after
      // that, and gets cancelled with the same reason instead of being followed.
      running.cancel('stop');
      return step;
    });
    start.resolve();
    expect(resultOf(running)).toEqual({ error: 'stop' });
    expect(resultOf(step)).toEqual({ error: 'stop' });
    expect(chain.isFulfilled()).toBe(false);
  });

  test('leaves a settled or shared deferred alone', () => {
    const settled = new Deferred<number>().resolve(1);
    settled.cancel('stop');
    expect(resultOf(settled)).toEqual({ value: 1 });

    const inner = new Deferred<number>();
    const shared = Deferred.wrapInnerDeferred(inner);
    const callback = vi.fn();
    const consumer = shared.then(callback);
    // The consumer rejects at once, but the shared deferred refuses the cancellation and still
    // resolves with 2. The consumer's callback is skipped because the consumer is settled by then.
    consumer.cancel('stop');
    expect(resultOf(consumer)).toEqual({ error: 'stop' });
    inner.resolve(2);
    expect(resultOf(shared)).toEqual({ value: 2 });
    expect(callback).not.toHaveBeenCalled();
  });
});

test('the monitor ends what takes too long, also when it is shared', () => {
  vi.useFakeTimers();
  try {
    const short = new Deferred();
    // Ignores `cancel`, so the monitor can end it only by rejecting it.
    const shared = new Deferred({ cfg_disable_cancel: true });
    const usual = new Deferred();
    DeferredMonitor.pushDeferred(short, 600);
    DeferredMonitor.pushDeferred(shared, 600);
    // A limit of 0 means the default: still pending after 30 seconds in all, rejected one second
    // later.
    DeferredMonitor.pushDeferred(usual, 0);
    vi.advanceTimersByTime(500);
    expect(resultOf(short)).toBe('pending');
    vi.advanceTimersByTime(500);
    expect(resultOf(short)).toEqual({ error: { reason: 'TIMEOUT_REJECT' } });
    expect(resultOf(shared)).toEqual({ error: { reason: 'TIMEOUT_REJECT' } });
    vi.advanceTimersByTime(29_000);
    expect(resultOf(usual)).toBe('pending');
    vi.advanceTimersByTime(1000);
    expect(usual.isRejected()).toBe(true);
    vi.advanceTimersByTime(500);
    // Once nothing is left to watch, the monitor must not keep a timer running.
    expect(vi.getTimerCount()).toBe(0);
  } finally {
    vi.useRealTimers();
  }
});
