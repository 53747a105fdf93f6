import { useEffect, useRef } from 'react';
import {
  createOperationTracker,
  type OperationFinish,
  type OperationHandle,
  type OperationOptions,
} from '#web/service/operationTracker/index.ts';

export type OperationPhase = 'PENDING' | 'SETTLED';

export function createActiveOperation({
  scopeKey,
  ...options
}: OperationOptions & { scopeKey: string }) {
  const { eventType, reporter } = options;
  return { eventType, scopeKey, reporter, operation: createOperationTracker(options) };
}

export interface OperationMonitorOptions extends Omit<OperationOptions, 'reporter'> {
  /** Identifies what is being waited for. Without it or a reporter, the monitor is off. */
  scopeKey: string | undefined;
  reporter: OperationOptions['reporter'] | undefined;
  phase: OperationPhase;
  /** False while the screen shows the result of an older request. */
  canComplete?: boolean;
  restartCompletedOperationOnPending?: boolean;
}

/** Times an operation and returns its handle once it may be finished. */
export function useOperationMonitor({
  eventType,
  scopeKey,
  phase,
  reporter,
  attributes,
  startedAtMs,
  canComplete = true,
  restartCompletedOperationOnPending = true,
}: OperationMonitorOptions): OperationHandle | undefined {
  const activeRef = useRef<ReturnType<typeof createActiveOperation>>(undefined);
  let active = activeRef.current;
  if (scopeKey === undefined || !reporter) {
    active?.operation.abandon();
    activeRef.current = undefined;
    return undefined;
  }

  const isOutdated = (operation: OperationHandle) =>
    operation.isCompleted
      ? restartCompletedOperationOnPending && phase === 'PENDING'
      : startedAtMs !== undefined && startedAtMs !== operation.startedAtMs;
  if (
    active?.eventType !== eventType ||
    active.scopeKey !== scopeKey ||
    active.reporter !== reporter ||
    isOutdated(active.operation)
  ) {
    active?.operation.abandon();
    active = createActiveOperation({ eventType, scopeKey, reporter, startedAtMs, attributes });
    activeRef.current = active;
  }
  return phase === 'SETTLED' && canComplete ? active.operation : undefined;
}

/** Finishes the operation after the state that carries its result has been rendered. */
export function useFinishOperation(
  operation: OperationHandle | undefined,
  result: OperationFinish | undefined,
): void {
  const { outcome, error, errorCode } = result ?? {};
  useEffect(() => {
    if (!outcome) return;
    operation?.finish(outcome === 'FAILURE' ? { outcome, error, errorCode } : { outcome });
  }, [operation, outcome, error, errorCode]);
}

/** Finishes the operation with the outcome of the branch in which it is mounted. */
export function OperationOutcomeMarker({
  monitor,
  ...result
}: OperationFinish & { monitor: OperationHandle | undefined }) {
  useFinishOperation(monitor, result);
  return null;
}
