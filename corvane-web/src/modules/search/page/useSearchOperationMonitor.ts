import type { BasicError } from 'corvane-err-utils';
import {
  type OperationMonitorOptions,
  useFinishOperation,
  useOperationMonitor,
  useTriggeredOperationMonitor,
} from '#web/hooks/index.ts';

const eventType = 'MAIL_SEARCH';

function toScopeKey(prefix: string, requestIdentity: unknown): string | undefined {
  try {
    const requestKey: string | undefined = JSON.stringify(requestIdentity);
    return requestKey && `${prefix}:${requestKey}`;
  } catch {
    return undefined;
  }
}

/** Reports the outcome of each search and of each `retry`. A refresh is not a new search. */
export function useSearchOperationMonitor<Reloaded>(search: {
  scopeKeyPrefix: string;
  requestIdentity: unknown;
  isPending: boolean;
  isCurrentSnapshot: boolean;
  error: BasicError | undefined;
  itemCount: number;
  reporter: OperationMonitorOptions['reporter'];
  reload: () => Reloaded;
}) {
  const { reporter, error } = search;
  const scopeKey = toScopeKey(search.scopeKeyPrefix, search.requestIdentity);
  const state = {
    phase: search.isPending ? 'PENDING' : 'SETTLED',
    canComplete: search.isCurrentSnapshot,
  } as const;
  const first = useOperationMonitor({
    eventType,
    scopeKey,
    reporter,
    ...state,
    restartCompletedOperationOnPending: false,
  });
  const { operation: retried, start } = useTriggeredOperationMonitor({
    eventType,
    scopeKey,
    reporter,
    resolveState: () => state,
  });
  useFinishOperation(
    retried ?? first,
    error && search.itemCount === 0 ? { outcome: 'FAILURE', error } : { outcome: 'SUCCESS' },
  );
  return {
    retry() {
      start();
      return search.reload();
    },
  };
}
