/*
 * Measures one operation and reports its outcome at most once. The handle starts as running and
 * leaves that state for good with the first `finish` or `abandon`.
 */
import type { BasicError } from 'corvane-err-utils';

export type OperationAttributes = Readonly<Record<string, unknown>>;

export type OperationFinish = {
  outcome: 'SUCCESS' | 'FAILURE';
  error?: BasicError;
  errorCode?: string;
};

export type OperationReport = OperationFinish & {
  eventType: string;
  durationMs: number;
  attributes?: OperationAttributes;
};

export type OperationReporter = { report: (report: OperationReport) => void };

export interface OperationHandle {
  readonly startedAtMs: number;
  readonly isCompleted: boolean;
  /** Ends the operation without a report. */
  abandon: () => void;
  /** Reports the outcome; only the first call counts. */
  finish: (result: OperationFinish) => void;
}

export interface OperationOptions {
  eventType: string;
  reporter: OperationReporter;
  /** Now, unless given. */
  startedAtMs?: number;
  attributes?: OperationAttributes;
}

/** Times one operation that the user waits for. */
export function createOperationTracker({
  eventType,
  reporter,
  startedAtMs = Date.now(),
  attributes,
}: OperationOptions): OperationHandle {
  // `isCompleted` is true after `finish` alone; an abandoned operation stays incomplete.
  let state: 'running' | 'completed' | 'abandoned' = 'running';
  return {
    startedAtMs,
    get isCompleted() {
      return state === 'completed';
    },
    abandon() {
      if (state === 'running') state = 'abandoned';
    },
    finish(result) {
      if (state !== 'running') return;
      // Set before the report, so a reporter that calls `finish` again is ignored.
      state = 'completed';
      // `result` is spread first, so it can't replace the tracker's own fields. Started at 1000
      // and finished at 1250, the duration is 250.
      reporter.report({ ...result, eventType, attributes, durationMs: Date.now() - startedAtMs });
    },
  };
}
