/*
 * Shares one content store between the attachment cache and the cache cleanup, opening it on the
 * first request for a cleanup. The opening runs once for concurrent callers, and both users are
 * then created together. Reading them through get waits for an opening in progress but doesn't
 * start one. Disposal takes the same path, so it also covers users that were still being created.
 */
import type { EitherResult } from 'corvane-err-utils';
import type { CleanupStatus } from '#common/bridge/offlineCacheDebug.ts';
import { getLogger } from '../../monitor/logger.ts';
import type { ResourceContentStore } from '../resourceContentStore/index.ts';
import type { OfflineAttachmentCache } from './createOfflineAttachmentCache.ts';
import type { OfflineCacheCleanup } from './createOfflineCacheCleanup.ts';

const logger = getLogger('main.service.offlineCache');

interface StoreUsers {
  attachmentCache: OfflineAttachmentCache;
  cacheCleanup: OfflineCacheCleanup;
}

/** Opens the content store once for both of its users; after a failure, the next pass retries. */
export function createOfflineFiles({
  initializeStore,
  createUsers,
  lifecycleSignal,
}: {
  initializeStore(): Promise<EitherResult<ResourceContentStore>>;
  createUsers(store: ResourceContentStore): StoreUsers;
  lifecycleSignal: AbortSignal;
}) {
  let users: StoreUsers | undefined;
  let cleanupInitialization: Promise<void> | undefined;
  let cleanupInitializationFailure: CleanupStatus | undefined;

  async function initialize(): Promise<void> {
    const store = await initializeStore();
    if (store.isErr()) {
      // The error result carries the failure in its value. It is kept as a cleanup status, because
      // no cleanup exists yet that could report it.
      const error = store.value.code;
      cleanupInitializationFailure = { status: 'failed', removed: 0, skipped: 0, error };
      logger.warn('initialize range cleanup failed', store.value);
    } else if (!lifecycleSignal.aborted) {
      cleanupInitializationFailure = undefined;
      users = createUsers(store.value);
    }
  }

  async function get(): Promise<StoreUsers | undefined> {
    await cleanupInitialization;
    return users;
  }

  return {
    get,
    ensureCacheCleanup(): Promise<StoreUsers | undefined> {
      if (!users && !lifecycleSignal.aborted) {
        // Callers that arrive during an opening await the same promise. Clearing it at the end
        // lets a later call try again after a failure.
        cleanupInitialization ??= initialize().finally(() => {
          cleanupInitialization = undefined;
        });
      }
      return get();
    },
    // Undefined until the store has either opened or failed to open.
    getCleanupStatus: () => users?.cacheCleanup.getStatus() ?? cleanupInitializationFailure,
    async dispose(): Promise<void> {
      const created = await get();
      await Promise.all([created?.attachmentCache.dispose(), created?.cacheCleanup.dispose()]);
    },
  };
}
