/*
 * Feeds the loading state of a mail's body to an operation monitor, which times the read from a
 * start that the caller supplies. The operation settles when the body is shown or an error occurs.
 */
import type { DetailCacheState } from 'corvane-core-sdk';
import type { BasicError } from 'corvane-err-utils';
import { useFinishOperation, useOperationMonitor } from '#web/hooks/index.ts';
import { operationReporter } from '#web/service/tracking/index.ts';

export interface ReadPerformance {
  itemType: 'mail' | 'session';
  startedAtMs: number;
  cacheState: DetailCacheState;
}

/** Reports how long the user waited for a body. A retry after a failure is timed anew. */
export function useReadPerformance(
  mailId: string,
  performance: ReadPerformance | undefined,
  { isShown, error }: { isShown: boolean; error?: BasicError },
): void {
  // Without `performance` the scope key, start time and attributes are all undefined.
  const operation = useOperationMonitor({
    eventType: 'MAIL_READ',
    scopeKey: performance && mailId,
    reporter: operationReporter,
    phase: isShown || error ? 'SETTLED' : 'PENDING',
    startedAtMs: performance?.startedAtMs,
    attributes: performance && {
      item_type: performance.itemType,
      cache_state: performance.cacheState,
    },
  });
  // An error takes precedence: the outcome is a failure even if a body is shown.
  useFinishOperation(operation, error ? { outcome: 'FAILURE', error } : { outcome: 'SUCCESS' });
}
