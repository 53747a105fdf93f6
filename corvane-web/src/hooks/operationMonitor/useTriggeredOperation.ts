import { useEffect, useRef, useState } from 'react';
import type { OperationAttributes } from '#web/service/operationTracker/index.ts';
import {
  type OperationMonitorOptions,
  type OperationPhase,
  useOperationMonitor,
} from './useOperationMonitor.ts';

type ResolveState<Target> = (target: Target) => { phase: OperationPhase; canComplete?: boolean };

interface Attempt<Target> {
  scopeKey: string;
  operationKey: string;
  target: Target;
  isTerminalEligible: boolean;
}

/**
 * Follows attempts that the user starts. An attempt settles only after it was seen pending, so that
 * a result left over from before its start cannot complete it.
 */
export function useTriggeredOperation<Target>({
  scopeKey,
  enabled,
  resolveState,
}: {
  scopeKey: string | undefined;
  enabled: boolean;
  resolveState: ResolveState<Target>;
}) {
  const [stored, setStored] = useState<Attempt<Target>>();
  const attemptCount = useRef(0);
  const waiting = useRef<{ scopeKey: string; operationKey: string; sawPending: boolean }>(
    undefined,
  );

  if (stored && stored.scopeKey !== scopeKey) setStored(undefined);
  const attempt = stored?.scopeKey === scopeKey ? stored : undefined;
  const state = attempt && resolveState(attempt.target);
  const resolvedPhase = state?.phase;

  useEffect(() => {
    if (waiting.current?.scopeKey !== scopeKey) waiting.current = undefined;
    if (!attempt || waiting.current?.operationKey !== attempt.operationKey) return;
    if (resolvedPhase === 'PENDING') {
      waiting.current.sawPending = true;
    } else if (waiting.current.sawPending) {
      waiting.current = undefined;
      setStored({ ...attempt, isTerminalEligible: true });
    }
  }, [scopeKey, attempt, resolvedPhase]);

  function start(target: Target): void {
    if (!enabled || scopeKey === undefined || waiting.current) return;
    const operationKey = `${scopeKey}:attempt:${++attemptCount.current}`;
    const sawPending = resolveState(target).phase === 'PENDING';
    waiting.current = { scopeKey, operationKey, sawPending };
    setStored({ scopeKey, operationKey, target, isTerminalEligible: false });
  }

  const phase: OperationPhase = attempt?.isTerminalEligible ? 'SETTLED' : 'PENDING';
  return {
    operationKey: attempt?.operationKey,
    target: attempt?.target,
    phase,
    canComplete: state?.canComplete ?? true,
    start,
  };
}

/** Times each attempt that the user starts, such as a retry, as an operation of its own. */
export function useTriggeredOperationMonitor<Target = void>({
  eventType,
  getAttributes,
  scopeKey,
  reporter,
  resolveState,
}: Pick<OperationMonitorOptions, 'eventType' | 'scopeKey' | 'reporter'> & {
  getAttributes?: (target: Target) => OperationAttributes;
  resolveState: ResolveState<Target>;
}) {
  const { operationKey, target, phase, canComplete, start } = useTriggeredOperation({
    scopeKey,
    enabled: reporter !== undefined,
    resolveState,
  });
  const operation = useOperationMonitor({
    eventType,
    scopeKey: operationKey,
    phase,
    canComplete,
    reporter,
    attributes: target === undefined ? undefined : getAttributes?.(target),
    restartCompletedOperationOnPending: false,
  });
  return { operation, start, target };
}
