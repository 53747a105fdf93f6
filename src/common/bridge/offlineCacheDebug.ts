import type { SerializedResult } from 'corvane-err-utils';

/** How far the loading of a folder's older mail has come. */
export interface RangeTask {
  folderId: string;
  status: 'running' | 'completed' | 'cancelled' | 'failed';
  cutoffAt: number;
  oldestDate?: number;
  /** An error code. */
  error?: string;
}

/** The counts are of bodies and files. */
export interface CleanupStatus {
  status: 'idle' | 'running' | 'completed' | 'failed';
  removed: number;
  skipped: number;
  /** An error code. */
  error?: string;
}

export interface AccountOfflineState {
  nextReconcileAt: number;
  rangeTasks: RangeTask[];
  cleanup?: CleanupStatus;
}

export interface OfflineCacheStates {
  scheduler: {
    queued: string[];
    running: string[];
    pausedScopes: { scope: string; state: string; reason: string }[];
    suspensionCount: number;
  };
  /** An account whose offline cache is off has no state. */
  accounts: { accountId: string; state?: AccountOfflineState }[];
}

/** Registered in development runs only. */
export interface OfflineCacheDebugContract {
  methods: {
    getStates(): OfflineCacheStates;
    /** Runs a pass and the clean-up, and resolves when they have ended. */
    run(accountId: string): SerializedResult<undefined>;
  };
  events: Record<never, never>;
}
