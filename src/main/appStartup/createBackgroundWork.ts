/*
 * Builds the scheduler for offline storage writes and ties it to free disk space and to quitting.
 * A pause of the scheduler starts a timer that later allows one more try. The returned object
 * hands the same scheduler, space check and abort signal to whoever creates the accounts.
 */
import type { DesktopHost } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import type { AccountInstanceDependencies } from '../service/accountInstance/index.ts';
import type { CacheExtent } from '../service/offlineCache/index.ts';
import {
  createOfflineStorageWorkScheduler,
  offlineStorageWriteScope,
} from '../service/scheduler/index.ts';

const logger = getLogger('main.service.offlineCache');

const diskFullRetryMs = 60_000;

/** The one scheduler of the process, with what else the accounts' offline caches share. */
export function createBackgroundWork(
  host: Pick<DesktopHost, 'app' | 'power'>,
  hasRoomForCache: (extent: CacheExtent) => Promise<boolean>,
): Pick<AccountInstanceDependencies, 'offlineCache' | 'attachmentImportSignal'> {
  const imports = new AbortController();
  let retryTimer: NodeJS.Timeout | undefined;
  // The write itself says what is wrong with the disk.
  const hasRoomFor = (extent: CacheExtent) => hasRoomForCache(extent).catch(() => true);
  const scheduler = createOfflineStorageWorkScheduler({
    onListenerError: (error) => logger.error('a scheduler listener failed', error),
    hasRoom: () => hasRoomFor('recentMail'),
    onPaused() {
      logger.warn('[offlineCache] the disk is nearly full, writes are paused');
      // Each pause starts the wait anew, so at most one retry is pending: pauses at 0 and 40
      // seconds lead to one retry at 100 seconds.
      clearTimeout(retryTimer);
      const retry = () => scheduler.allowOneRetry(offlineStorageWriteScope);
      // `unref` keeps the waiting timer from holding the process open.
      retryTimer = setTimeout(retry, diskFullRetryMs).unref();
    },
  });
  host.app.onQuit(() => {
    // The timer goes first, so that no retry is granted to a scheduler that is being disposed.
    clearTimeout(retryTimer);
    imports.abort();
    // Each account waits for its own running work as it ends.
    void scheduler.dispose();
  });
  return {
    attachmentImportSignal: imports.signal,
    offlineCache: {
      scheduler,
      hasRoomFor,
      reconcileIntervalMs: 24 * 60 * 60_000,
      subscribeResume: (listener) => host.power.onResume(listener),
      onError: ({ code }) => logger.warn(`[offlineCache] ${code}`),
    },
  };
}
