/*
 * Exercises the schedulers through the public index, mostly with the offline storage variant and
 * work whose end the test decides. Entries note their name when they start, so the order in
 * `started` shows what the scheduler let through. Real event-loop turns and timers are used, which
 * is why the tests call settle before looking at the result.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { err, ok } from 'corvane-err-utils';
import { expect, it, vi } from 'vitest';
import {
  createBackgroundWorkScheduler,
  createOfflineStorageWorkScheduler,
  runStep,
  offlineStorageWriteScope as scope,
} from './index.ts';

const otherScope = Symbol('other');
/**
 * The telling code sits two causes deep, under an outer code that says nothing about the disk.
 */
const diskFull = { code: 'X', reason: '', cause: { cause: { code: 'SQLITE_FULL' } } };

async function settle() {
  // One turn starts at most one entry, so ten turns are ample for the handful that a test adds.
  for (let turn = 0; turn < 10; turn += 1) await nextTurn();
}

function setUp() {
  const onListenerError = vi.fn();
  const onPaused = vi.fn();
  const hasRoom = vi.fn(async () => true);
  const scheduler = createOfflineStorageWorkScheduler({ onListenerError, onPaused, hasRoom });
  const started: string[] = [];
  function add(name: string, serialKey = name, workScope: symbol = scope) {
    const { promise, resolve } = Promise.withResolvers<unknown>();
    const run = () => {
      started.push(name);
      return promise;
    };
    // Calling finish before the entry starts is fine: run then returns a promise that is already
    // resolved.
    return { ...scheduler.schedule({ scope: workScope, serialKey, run }), finish: resolve };
  }
  return { scheduler, started, add, onListenerError, onPaused, hasRoom };
}

it('keeps work of one key apart and in order, without holding up other keys', async () => {
  const { started, add } = setUp();
  const [a, b] = [add('a', 'key'), add('b', 'key'), add('c', 'key'), add('d')];
  expect(started).toEqual([]);
  await settle();
  expect(started).toEqual(['a', 'd']);

  // 'a' is running, so its cancel does nothing and it still completes with 1. 'b' is still queued
  // and is withdrawn, which leaves 'c' next for the key.
  a.cancel();
  b.cancel();
  a.finish(1);
  await settle();
  expect(started).toEqual(['a', 'd', 'c']);
  expect(await a.result).toEqual({ status: 'completed', value: 1 });
  expect(await b.result).toEqual({ status: 'not-started', reason: 'cancelled' });
});

it('pauses writes on a full disk, probes with one entry, and resumes when a probe succeeds', async () => {
  const { scheduler, started, add, onPaused } = setUp();
  // Neither entry may pause the writes: the first fails for another reason, the second has a full
  // disk but the wrong scope.
  add('other error').finish(err({ code: 'EACCES', reason: '' }));
  add('other scope', 'x', otherScope).finish(err(diskFull));
  await settle();
  expect(onPaused).not.toHaveBeenCalled();
  add('full').finish(err(diskFull));
  await settle();

  started.length = 0;
  const [a, b] = [add('a'), add('b'), add('c'), add('d'), add('unaffected', 'y', otherScope)];
  await settle();
  expect(started).toEqual(['unaffected']);

  // The first retry starts 'a' as the probe. The second comes while 'a' is still running and is
  // ignored, so 'b' stays queued.
  for (const _attempt of [1, 2]) {
    scheduler.allowOneRetry(scope);
    await settle();
  }
  a.finish(err(diskFull));
  await settle();
  expect(started).toEqual(['unaffected', 'a']);
  expect(onPaused).toHaveBeenCalledTimes(2);

  // 'b' is the next probe. Its success deletes the pause, and 'c' and 'd' follow without further
  // retries.
  scheduler.allowOneRetry(scope);
  b.finish(ok());
  await settle();
  expect(started).toEqual(['unaffected', 'a', 'b', 'c', 'd']);
});

it('writes nothing while the disk has too little room, and looks again at each retry', async () => {
  const { scheduler, started, add, hasRoom } = setUp();
  hasRoom.mockResolvedValue(false);
  // push returns the new length: after 'unaffected' the step makes it 2, hence ok(2) at the end.
  const run = async () => ok(started.push('step'));
  const step = runStep(scheduler, { scope, serialKey: 'key', run }, new AbortController().signal);
  add('unaffected', 'x', otherScope);
  // In each round the write is refused before run is called, the scope is paused again and runStep
  // puts the step back in the queue.
  for (const _attempt of [1, 2]) {
    await settle();
    scheduler.allowOneRetry(scope);
  }
  await settle();
  expect(started).toEqual(['unaffected']);
  hasRoom.mockResolvedValue(true);
  scheduler.allowOneRetry(scope);
  expect(await step).toEqual(ok(2));
});

it('retries at the time of the latest pause only', async () => {
  const { scheduler, started, add } = setUp();
  scheduler.pauseScope({ scope, reason: 'first', retryAt: 0 });
  scheduler.pauseScope({ scope, reason: 'second' });
  add('a');
  // Long enough for the timer of the first pause to fire, had the second not cleared it.
  await new Promise((resolve) => setTimeout(resolve, 2));
  await settle();
  expect(started).toEqual([]);
  scheduler.pauseScope({ scope, reason: 'third', retryAt: 0 });
  await vi.waitFor(() => expect(started).toEqual(['a']));
});

it('starts nothing during a suspension, which a failure ends too', async () => {
  const { scheduler, started, add } = setUp();
  add('a');
  const suspended = scheduler.runWithBackgroundWorkSuspended(async () => {
    await settle();
    // The message carries the count seen during the suspension, so one assertion checks both that
    // nothing started and that the error reaches the caller.
    throw new Error(`started: ${started.length}`);
  });
  await expect(suspended).rejects.toThrow('started: 0');
  await settle();
  expect(started).toEqual(['a']);
});

it('notifies in order, past a failing listener', async () => {
  const { scheduler, add, onListenerError } = setUp();
  const revisions: number[] = [];
  scheduler.subscribe(({ revision }) => {
    // Adding work inside a listener makes revision 2 while revision 1 is being delivered. Without
    // the queue, the second listener would see 2 before 1.
    if (revision === 1) add('nested');
    throw new Error('listener');
  });
  scheduler.subscribe(({ revision }) => revisions.push(revision));
  add('a');
  expect(revisions).toEqual([1, 2]);
  await settle();
  expect(onListenerError).toHaveBeenCalled();
});

it('disposes after running work has ended, even if the settlement hook throws', async () => {
  const scheduler = createBackgroundWorkScheduler({
    onListenerError: vi.fn(),
    onWorkSettled() {
      throw new Error('hook');
    },
  });
  const gate = Promise.withResolvers<void>();
  const work = { scope, serialKey: 'key', run: () => gate.promise };
  // Both share a key, so the first runs and the second is still queued when disposal begins.
  const [running, queued] = [scheduler.schedule(work), scheduler.schedule(work)];
  await settle();
  const onDisposed = vi.fn();
  const disposal = scheduler.dispose().then(onDisposed);
  expect(await queued.result).toEqual({ status: 'not-started', reason: 'scheduler-disposed' });
  await settle();
  expect(onDisposed).not.toHaveBeenCalled();
  // Three things meet here: the work rejects, the hook throws, and disposal must still see the
  // last entry leave.
  gate.reject(new Error('work'));
  await expect(running.result).rejects.toThrow('work');
  await disposal;
});
