import type { BasicError } from 'corvane-err-utils';
import type { BackgroundWorkScheduler } from '../scheduler/index.ts';
import type { CacheExtent } from './hasRoomForCache.ts';

/** What the offline caches of all accounts share. */
export interface OfflineCacheDependency {
  scheduler: BackgroundWorkScheduler;
  /** Without room for all mail, the caches take only that of the last days; without any, they wait. */
  hasRoomFor(extent: CacheExtent): Promise<boolean>;
  reconcileIntervalMs: number;
  /** Returns an unsubscribe function. */
  subscribeResume(listener: () => void): () => void;
  onError(error: BasicError): void;
}
