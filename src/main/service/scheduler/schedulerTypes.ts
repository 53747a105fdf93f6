/** Groups work that is paused together. */
export type WorkScope = symbol;

export interface Work<T> {
  scope: WorkScope;
  /** Work with the same key never overlaps. */
  serialKey: string;
  run(): Promise<T>;
}

export type WorkResult<T> =
  | { status: 'completed'; value: T }
  | { status: 'not-started'; reason: 'cancelled' | 'scheduler-disposed' };

export interface WorkSettlement {
  scope: WorkScope;
  outcome: PromiseSettledResult<unknown>;
}

export interface SchedulerSnapshot {
  revision: number;
  /** Serial keys. */
  queued: string[];
  running: string[];
  pausedScopes: {
    scope: string;
    state: 'paused' | 'retry-allowed';
    reason: string;
    retryAt?: number;
  }[];
  suspensionCount: number;
}

export type SchedulerListener = (snapshot: SchedulerSnapshot) => unknown;

export interface BackgroundWorkScheduler {
  /** `result` rejects when the work does. `cancel` withdraws only work that has not started. */
  schedule<T>(work: Work<T>): { result: Promise<WorkResult<T>>; cancel(): void };
  /** Running work goes on. At `retryAt`, one retry is allowed. */
  pauseScope(pause: { scope: WorkScope; reason: string; retryAt?: number }): void;
  /** Lets one entry start as a probe. Unless the scope is paused anew meanwhile, the pause ends. */
  allowOneRetry(scope: WorkScope): void;
  runWithBackgroundWorkSuspended<T>(run: () => Promise<T>): Promise<T>;
  getSnapshot(): SchedulerSnapshot;
  subscribe(listener: SchedulerListener): () => void;
  /** Resolves once no work is running any more. */
  dispose(): Promise<void>;
}
