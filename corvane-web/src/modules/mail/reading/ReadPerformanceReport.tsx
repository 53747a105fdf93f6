/*
 * Measures the time from opening a mail to its body being shown, and renders nothing. The
 * operation is pending until the body is shown or an error arrives, and then finishes as a success
 * or a failure.
 */
import type { DetailCacheState } from 'corvane-core-sdk';
import type { BasicError } from 'corvane-err-utils';
import { useContext } from 'react';
import { useFinishOperation, useOperationMonitor } from '#web/hooks/index.ts';
import { operationReporter } from '#web/service/tracking/index.ts';
import { ReadTimingContext } from '../shared/readTiming.ts';

export interface ReadPerformance {
  itemType: 'mail' | 'session';
  loadStartedAtMs: number;
  /** Timed from its own start rather than from the user's click. */
  isRetry?: boolean;
  cacheState: DetailCacheState;
}

interface ReadPerformanceReportProps {
  mailId: string;
  performance: ReadPerformance | undefined;
  isShown: boolean;
  error?: BasicError;
}

/** Reports how long the user waited for a body. A retry after a failure is timed anew. */
export function ReadPerformanceReport(props: ReadPerformanceReportProps) {
  const { mailId, isShown, error } = props;
  const { isOpen, startedAtMs } = useContext(ReadTimingContext);
  // While the timing context is not open there is no performance, and so no scope key for the
  // monitor.
  const performance = isOpen ? props.performance : undefined;
  // A retry drops the time of the click, so the load's own start is used. Otherwise the time spent
  // looking at the error would count as waiting.
  const openedAtMs = performance?.isRetry ? undefined : startedAtMs;
  const operation = useOperationMonitor({
    eventType: 'MAIL_READ',
    scopeKey: performance && mailId,
    reporter: operationReporter,
    phase: isShown || error ? 'SETTLED' : 'PENDING',
    startedAtMs: openedAtMs ?? performance?.loadStartedAtMs,
    attributes: performance && {
      item_type: performance.itemType,
      cache_state: performance.cacheState,
    },
  });
  useFinishOperation(operation, error ? { outcome: 'FAILURE', error } : { outcome: 'SUCCESS' });
  return null;
}
