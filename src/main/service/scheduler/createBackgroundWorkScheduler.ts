/*
 * Runs queued work in insertion order, with at most one running entry per serial key, while single
 * scopes can be paused and the whole queue suspended or disposed. Scheduling, cancelling, allowing
 * a retry and the end of a run or suspension publish a snapshot and arm one immediate; that turn
 * starts a single entry and arms the next. A paused scope opens again through a probe: one entry
 * runs, and its success or failure matters only through the settlement hook, which may pause the
 * scope anew. Disposal empties the queue at once but waits for running entries.
 */
import type {
  BackgroundWorkScheduler,
  SchedulerListener,
  SchedulerSnapshot,
  Work,
  WorkResult,
  WorkScope,
  WorkSettlement,
} from './schedulerTypes.ts';

interface Pause {
  state: 'paused' | 'retry-allowed';
  reason: string;
  retryAt?: number;
  timer?: NodeJS.Timeout;
}

interface Entry<T = unknown> extends Work<T> {
  /**
   * The pause that this entry was let through to test. It is compared by identity, so a pause set
   * during the run counts as another one.
   */
  probePause?: Pause;
  resolve(result: WorkResult<T>): void;
  reject(reason: unknown): void;
}

/** Starts background work in order, one entry per turn of the event loop. */
export function createBackgroundWorkScheduler({
  onListenerError,
  onWorkSettled,
}: {
  onListenerError(error: unknown): void;
  onWorkSettled(settlement: WorkSettlement): void;
}): BackgroundWorkScheduler {
  const queue = new Set<Entry>();
  const active = new Map<string, Entry>();
  const pauses = new Map<WorkScope, Pause>();
  const listeners = new Set<SchedulerListener>();
  const notifications: { snapshot: SchedulerSnapshot; recipients: SchedulerListener[] }[] = [];
  let isDelivering = false;
  let revision = 0;
  let suspensionCount = 0;
  let pendingStart: NodeJS.Immediate | undefined;
  let disposal: PromiseWithResolvers<void> | undefined;

  function getSnapshot(): SchedulerSnapshot {
    return {
      revision,
      suspensionCount,
      queued: [...queue].map(({ serialKey }) => serialKey),
      running: [...active.keys()],
      pausedScopes: [...pauses].map(([scope, { state, reason, retryAt }]) => ({
        scope: scope.description ?? '',
        state,
        reason,
        retryAt,
      })),
    };
  }

  function notify(): void {
    revision += 1;
    if (listeners.size === 0) return;
    notifications.push({ snapshot: getSnapshot(), recipients: [...listeners] });
    // A listener that changes the scheduler gets here again. Its snapshot waits in the queue, so
    // that all recipients see revision 1 before revision 2.
    if (isDelivering) return;
    isDelivering = true;
    for (let next = notifications.shift(); next; next = notifications.shift()) {
      for (const listener of next.recipients) {
        // Promise.try calls the listener at once but turns a throw into a rejection; a bare throw
        // would leave isDelivering set and block later deliveries.
        Promise.try(listener, next.snapshot).catch(onListenerError);
      }
    }
    isDelivering = false;
  }

  function scheduleNextWork(): void {
    if (!disposal && suspensionCount === 0) pendingStart ??= setImmediate(startNext);
  }

  function handleChange(): void {
    notify();
    scheduleNextWork();
  }

  function cancelPendingStart(): void {
    clearImmediate(pendingStart);
    pendingStart = undefined;
  }

  function startNext(): void {
    // Cleared first, because scheduleNextWork arms a new immediate only while this is undefined.
    pendingStart = undefined;
    const entry = queue
      .values()
      .find(
        ({ scope, serialKey }) => !active.has(serialKey) && pauses.get(scope)?.state !== 'paused',
      );
    if (!entry) return;
    queue.delete(entry);
    entry.probePause = pauses.get(entry.scope);
    // The scope was in 'retry-allowed', or the entry would have been skipped. Closing it again
    // keeps a second entry from starting beside the probe.
    if (entry.probePause) entry.probePause.state = 'paused';
    active.set(entry.serialKey, entry);
    notify();
    void runEntry(entry);
    scheduleNextWork();
  }

  async function runEntry(entry: Entry): Promise<void> {
    const { scope, probePause } = entry;
    const [outcome] = await Promise.allSettled([Promise.try(entry.run)]);
    // The hook runs before the pause is compared and before the result settles, so a pause that it
    // sets survives the probe and is in place when the caller continues. Its throw is caught, or
    // the key would stay active for good.
    try {
      onWorkSettled({ scope, outcome });
    } catch (error) {
      onListenerError(error);
    }
    if (probePause && pauses.get(scope) === probePause) pauses.delete(scope);
    if (outcome.status === 'rejected') entry.reject(outcome.reason);
    else entry.resolve({ status: 'completed', value: outcome.value });
    active.delete(entry.serialKey);
    if (!disposal) handleChange();
    else if (active.size === 0) disposal.resolve();
  }

  function allowOneRetry(scope: WorkScope): void {
    const pause = pauses.get(scope);
    if (pause?.state !== 'paused') return;
    // A probe is still running, and its pause reads 'paused' again: another retry now would start
    // a second one.
    if (active.values().some(({ probePause }) => probePause === pause)) return;
    clearTimeout(pause.timer);
    pause.state = 'retry-allowed';
    pause.retryAt = undefined;
    handleChange();
  }

  return {
    allowOneRetry,
    getSnapshot,

    schedule<T>(work: Work<T>) {
      const { promise: result, resolve, reject } = Promise.withResolvers<WorkResult<T>>();
      const entry: Entry<T> = { ...work, resolve, reject };
      if (disposal) resolve({ status: 'not-started', reason: 'scheduler-disposed' });
      else {
        queue.add(entry);
        handleChange();
      }
      function cancel() {
        // False once the entry has started, was cancelled or was never queued; cancelling then
        // changes nothing.
        if (!queue.delete(entry)) return;
        resolve({ status: 'not-started', reason: 'cancelled' });
        handleChange();
      }
      return { result, cancel };
    },

    pauseScope({ scope, reason, retryAt }) {
      if (disposal) return;
      // The old timer knows only the scope, so left running it would open the new pause too early.
      clearTimeout(pauses.get(scope)?.timer);
      const delay = retryAt === undefined ? undefined : Math.max(0, retryAt - Date.now());
      const timer =
        delay === undefined ? undefined : setTimeout(allowOneRetry, delay, scope).unref();
      pauses.set(scope, { state: 'paused', reason, retryAt, timer });
      notify();
    },

    async runWithBackgroundWorkSuspended(run) {
      if (disposal) return run();
      suspensionCount += 1;
      cancelPendingStart();
      notify();
      try {
        return await run();
      } finally {
        // Disposal has already set the count to 0; lowering it here would make it -1.
        if (!disposal) {
          suspensionCount -= 1;
          handleChange();
        }
      }
    },

    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },

    dispose() {
      if (disposal) return disposal.promise;
      disposal = Promise.withResolvers();
      cancelPendingStart();
      for (const { timer } of pauses.values()) clearTimeout(timer);
      pauses.clear();
      suspensionCount = 0;
      for (const entry of queue)
        entry.resolve({ status: 'not-started', reason: 'scheduler-disposed' });
      queue.clear();
      notify();
      listeners.clear();
      if (active.size === 0) disposal.resolve();
      return disposal.promise;
    },
  };
}
