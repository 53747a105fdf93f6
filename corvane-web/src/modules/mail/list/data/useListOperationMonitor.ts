/*
 * Derives load reports from a snapshot of the list that is passed in on each render. One operation
 * covers the first load of a scope, and a second one covers a retry or further page, started
 * through the returned function. The target given at that start decides whether a group's state or
 * the list's own state settles the second operation.
 */
import type { BasicError } from 'corvane-err-utils';
import { useLayoutEffect } from 'react';
import {
  useFinishOperation,
  useOperationMonitor,
  useTriggeredOperationMonitor,
} from '#web/hooks/index.ts';
import type { OperationFinish } from '#web/service/operationTracker/index.ts';
import { operationReporter } from '#web/service/tracking/index.ts';

/** Tells overlapping page lifetimes apart in the log. */
const pageInstanceId = crypto.randomUUID();

type LoadState = { error?: BasicError; isLoading: boolean };

export interface ListOperationSnapshot {
  initial: LoadState & { itemCount: number; isGrouped: boolean };
  groups: readonly (LoadState & { key: string })[];
}

export type ListOperationTarget = { trigger: 'RETRY' | 'LOAD_MORE' } & (
  | { source: 'GROUP'; groupKey: string }
  | { source: 'LIST' }
);

const getOperationAttributes = (trigger: string) => ({
  trigger_source: trigger,
  page_instance_id: pageInstanceId,
  visibility_state: document.visibilityState ?? 'unknown',
});

const toResult = (error: BasicError | undefined): OperationFinish =>
  error ? { outcome: 'FAILURE', error } : { outcome: 'SUCCESS' };

/** Undefined while groups still show skeletons. */
export function getInitialResult({ initial, groups }: ListOperationSnapshot) {
  // Rows outweigh errors: a list with 20 items and one failed group still counts as a success.
  if (initial.itemCount > 0) return toResult(undefined);
  const error = initial.error ?? groups.find((group) => group.error)?.error;
  // With no items and no error, a plain list or an empty group list is a success. Three empty
  // groups without an error give undefined, so the operation stays pending.
  return error || !initial.isGrouped || groups.length === 0 ? toResult(error) : undefined;
}

function getTargetGroup({ groups }: ListOperationSnapshot, groupKey: string) {
  return groups.find(({ key }) => key === groupKey);
}

function getTargetState(snapshot: ListOperationSnapshot, target: ListOperationTarget | undefined) {
  // A group that is no longer in the snapshot gives undefined, which reads as neither loading nor
  // failed.
  if (target?.source === 'GROUP') return getTargetGroup(snapshot, target.groupKey);
  return target && snapshot.initial;
}

const getTargetError = (snapshot: ListOperationSnapshot, target?: ListOperationTarget) =>
  getTargetState(snapshot, target)?.error;

/**
 * Module state, so the mark is set once per page load, however many lists are opened.
 */
let hasShownRows = false;

/** The end of the application's start, for profiles and benchmarks. */
function markFirstRows(): void {
  if (hasShownRows) return;
  hasShownRows = true;
  // The frame callback runs before the browser paints. The timeout inside it puts the mark in a
  // later task, normally after the rows are drawn.
  requestAnimationFrame(() => setTimeout(() => performance.mark('mail-list:first-rows')));
}

/** Reports the first load of a list. Returns a function that times a retry or a further page. */
export function useListOperationMonitor(scopeKey: string, snapshot: ListOperationSnapshot) {
  const { itemCount, isLoading } = snapshot.initial;
  // Before the frame that shows them: a later effect would mark the frame after it.
  useLayoutEffect(() => {
    if (itemCount > 0) markFirstRows();
  }, [itemCount]);
  // Loading blocks a result only while there are no rows. With rows, loading a further page leaves
  // the first load settled.
  const initialResult = isLoading && itemCount === 0 ? undefined : getInitialResult(snapshot);
  const initialOperation = useOperationMonitor({
    eventType: 'MAIL_LIST_LOAD',
    scopeKey,
    reporter: operationReporter,
    phase: initialResult ? 'SETTLED' : 'PENDING',
    attributes: getOperationAttributes('INITIAL'),
    restartCompletedOperationOnPending: false,
  });
  useFinishOperation(initialOperation, initialResult);

  const { operation, start, target } = useTriggeredOperationMonitor<ListOperationTarget>({
    eventType: 'MAIL_LIST_LOAD',
    scopeKey,
    reporter: operationReporter,
    getAttributes: ({ trigger }) => getOperationAttributes(trigger),
    // Looks the target up in the current snapshot on every render, so the phase follows the group
    // or list as its loading flag changes.
    resolveState: (one) => ({
      phase: getTargetState(snapshot, one)?.isLoading ? 'PENDING' : 'SETTLED',
    }),
  });
  useFinishOperation(operation, toResult(getTargetError(snapshot, target)));
  return start;
}
