import type { BasicError } from 'corvane-err-utils';
import type { BackgroundWorkScheduler } from '../scheduler/index.ts';

/** What the offline caches of all accounts share. */
export interface OfflineCacheDependency {
  scheduler: BackgroundWorkScheduler;
  /** Without it, the caches take no more than the mail of the last days. */
  hasRoomForAllMail(): Promise<boolean>;
  reconcileIntervalMs: number;
  /** Returns an unsubscribe function. */
  subscribeResume(listener: () => void): () => void;
  onError(error: BasicError): void;
}
