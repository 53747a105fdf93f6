/*
 * Runs a pass whenever a wall-clock deadline has gone by, checked both by a timer and on resume
 * from sleep. Both lead to one handler, which replaces the pending timer, so at most one is armed.
 */
import type { OfflineCacheDependency } from './offlineCacheDependency.ts';

/** Calls `runPass` once per interval by the clock, which timers lag behind after a sleep. */
export function startPeriodicReconciliation(
  dependency: Pick<OfflineCacheDependency, 'reconcileIntervalMs' | 'subscribeResume'>,
  runPass: () => void,
) {
  const { reconcileIntervalMs, subscribeResume } = dependency;
  let nextReconcileAt = Date.now() + reconcileIntervalMs;
  let periodicTimer = setTimeout(reconcilePeriodic, reconcileIntervalMs).unref();
  const unsubscribeResume = subscribeResume(reconcilePeriodic);

  function reconcilePeriodic(): void {
    if (Date.now() >= nextReconcileAt) {
      // Counted from now, so several intervals slept through lead to one pass, not several.
      nextReconcileAt = Date.now() + reconcileIntervalMs;
      runPass();
    }
    clearTimeout(periodicTimer);
    // The upper bound keeps a clock that was set back from stretching the wait beyond one
    // interval.
    const remainingMs = Math.min(reconcileIntervalMs, Math.max(0, nextReconcileAt - Date.now()));
    periodicTimer = setTimeout(reconcilePeriodic, remainingMs).unref();
  }

  return {
    getNextReconcileAt: () => nextReconcileAt,
    dispose(): void {
      clearTimeout(periodicTimer);
      unsubscribeResume();
    },
  };
}
