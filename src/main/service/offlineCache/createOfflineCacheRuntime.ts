/*
 * Assembles the offline cache of an account and ties its parts to the account's lifetime. Starting
 * loads the settings first, because their policy steers the attachment cache, the clean-up and the
 * passes that load mail. The file store is opened separately, and whatever needs files asks for it
 * and does without if there is none. Passes are set off by a timer, a change of policy or a
 * catch-up request. The returned methods wait for a start in progress, and fall back to undefined
 * or a default result if there was none.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import type { AccountOfflineState } from '#common/bridge/offlineCacheDebug.ts';
import { OFFLINE_CACHE_SETTINGS_UNAVAILABLE } from '#common/bridge/offlineCacheSettings.ts';
import { envForceOfflineAttachmentCache } from '../../utils/environment.ts';
import type { GetMailAttachmentContentStream } from '../attachment/index.ts';
import type { CoreApiMailClient } from '../mailCache/index.ts';
import type { Maintained } from '../resourceContentStore/index.ts';
import { AppConfigKey, type UserStorage } from '../storage/index.ts';
import type { MailItemStorage } from '../storage/mailDb/index.ts';
import {
  createOfflineAttachmentCachePolicy,
  developmentAttachmentCachePolicy,
} from './attachmentCachePolicy.ts';
import { createOfflineAttachmentCache } from './createOfflineAttachmentCache.ts';
import { createOfflineCacheCleanup } from './createOfflineCacheCleanup.ts';
import {
  createOfflineCacheSettingsService,
  type GetFolders,
} from './createOfflineCacheSettingsService.ts';
import { createOfflineFiles } from './createOfflineFiles.ts';
import { initializeOfflineCacheStore } from './initializeOfflineCacheStore.ts';
import type { OfflineCacheDependency } from './offlineCacheDependency.ts';
import { createOfflineCacheSettingsStore } from './settingsStore.ts';
import { type OfflineCacheStorage, startAccountOfflineCache } from './startAccountOfflineCache.ts';
import { startPeriodicReconciliation } from './startPeriodicReconciliation.ts';

export interface OfflineCacheRuntimeOptions {
  accountId: string;
  accountRootPath: string;
  dependency: OfflineCacheDependency;
  userStorage: UserStorage;
  mailItemStorage: MailItemStorage;
  mailClient: CoreApiMailClient;
  getFolders: GetFolders;
  getMailAttachmentContentStream: GetMailAttachmentContentStream;
  /** Calls back when there may be more to cache. Returns an unsubscribe function. */
  onCatchUpNeeded(listener: () => void): () => void;
  attachmentImportSignal: AbortSignal;
  lifecycleSignal: AbortSignal;
}

export type OfflineCacheRuntime = ReturnType<typeof createOfflineCacheRuntime>;

export const offlineCacheUnavailable = err({
  code: OFFLINE_CACHE_SETTINGS_UNAVAILABLE,
  reason: 'Account offline settings are unavailable',
});

/** The offline cache of one account. It does nothing until `startOfflineCache`. */
export function createOfflineCacheRuntime(options: OfflineCacheRuntimeOptions) {
  let running: ReturnType<typeof start> | undefined;
  // Undefined before the start, and also when the file store gives no users.
  const getAttachmentCache = async () => (await (await running)?.files.get())?.attachmentCache;

  return {
    startOfflineCache(): void {
      // Later calls keep the first start, so there is only one set of timers and subscriptions.
      // After the account has ended, nothing starts.
      if (!options.lifecycleSignal.aborted) running ??= start(options);
    },
    getAttachmentCache,
    getSettings: async () => (await running)?.settings,
    getState: async () => (await running)?.getState(),

    /** Runs a pass and the clean-up now, and resolves when both have ended. */
    run: async (): Promise<EitherResult<undefined>> =>
      (await running)?.reconcile() ?? offlineCacheUnavailable,

    // Without an attachment cache there is nothing to delete, which counts as a success.
    clearAttachments: async (): Promise<Maintained> =>
      (await getAttachmentCache())?.clear() ?? ok({ cleanupFailures: [] }),

    // Waits for a start in progress, as its parts can be disposed only once they exist.
    async dispose(): Promise<void> {
      await (await running)?.dispose();
    },
  };
}

async function start(options: OfflineCacheRuntimeOptions) {
  const { accountId, dependency, userStorage, mailClient, getFolders, lifecycleSignal } = options;
  const settings = await createOfflineCacheSettingsService({
    store: createOfflineCacheSettingsStore(userStorage),
    isActive: () => !lifecycleSignal.aborted,
    getFolders,
  });
  const { policy } = settings;

  const files = createOfflineFiles({
    lifecycleSignal,
    initializeStore: () =>
      initializeOfflineCacheStore(options.accountRootPath, options.mailItemStorage),
    // Both users share one store. The forced development policy changes only what gets stored,
    // while the clean-up still follows the user's settings.
    createUsers: (store) => ({
      attachmentCache: createOfflineAttachmentCache({
        store,
        policy: envForceOfflineAttachmentCache
          ? developmentAttachmentCachePolicy
          : createOfflineAttachmentCachePolicy(policy),
      }),
      cacheCleanup: createOfflineCacheCleanup({
        ...dependency,
        accountId,
        store,
        policy,
        mailClient,
      }),
    }),
  });

  // The mail client's own operations, plus two that need the attachment cache as well.
  const storage: OfflineCacheStorage = {
    ...mailClient,
    // The removed ids are taken only once there is a cache to act on them. Before that, the method
    // returns without touching the client's list.
    async followMoves() {
      const attachmentCache = (await files.get())?.attachmentCache;
      if (!attachmentCache) return;
      const removedIds = mailClient.takeRemovedIds();
      const followed = await attachmentCache.followMoves(removedIds, mailClient.findNewId);
      if (followed.isErr()) dependency.onError(followed.value);
    },
    async cacheNextMailInlineResources(target, isDisposed) {
      const attachmentCache = (await files.get())?.attachmentCache;
      if (!attachmentCache) return ok({});
      const next = await mailClient.findNextMailForInlineResources(target);
      if (next.isErr()) return next;
      const mail = next.value;
      // The account may have ended during the search for a mail, so this is asked again before the
      // downloads begin.
      if (!mail || isDisposed()) return ok({});
      const getStream = options.getMailAttachmentContentStream;
      const cached = await attachmentCache.cacheMailInlineResources(mail, getStream);
      // Without the service, the next few mails fail as well, and the pass ends.
      if (cached.isErr()) return err({ ...cached.value, failedItemId: mail.itemId });
      return ok({ nextItemId: mail.itemId, failures: cached.value.failures });
    },
  };

  const cache = startAccountOfflineCache({ accountId, storage, policy, getFolders, dependency });

  async function cleanUp(): Promise<void> {
    const cleaned = await (await files.ensureCacheCleanup())?.cacheCleanup.run();
    // A failed or cancelled clean-up leaves the old time in place, so it is still overdue at the
    // next start.
    if (cleaned?.status === 'completed') await markCleanedUp();
  }

  async function markCleanedUp(): Promise<void> {
    if (lifecycleSignal.aborted) return;
    const saved = await userStorage.setAppConfig(AppConfigKey.OfflineCleanupAt, `${Date.now()}`);
    if (saved.isErr()) dependency.onError(saved.value);
  }

  /** An application that is quit every evening never lives to see the periodic pass. */
  async function cleanUpIfOverdue(): Promise<void> {
    const last = await userStorage.getAppConfig(AppConfigKey.OfflineCleanupAt);
    if (last.isErr()) return;
    // The first start only records the time. Nothing is dropped then, and the overdue check begins
    // to count from here.
    if (last.value === undefined) return markCleanedUp();
    const isOverdue = Date.now() - Number(last.value) >= dependency.reconcileIntervalMs;
    if (!isOverdue) return;
    // Without the service, what is dropped could not be fetched again. But on a full disk, the pass would
    // wait for the room that only the clean-up makes.
    const isDiskFull = !(await dependency.hasRoomFor('recentMail'));
    // On a full disk the catch-up is not even tried. Otherwise its failure puts the clean-up off
    // and leaves the recorded time as it was.
    if (isDiskFull || (await cache.catchUp()).isOk()) await cleanUp();
  }

  // Both run side by side, but the result is that of the pass alone. How the clean-up went shows
  // in getState.
  async function reconcile(): Promise<EitherResult<undefined>> {
    const [passed] = await Promise.all([cache.run(), cleanUp()]);
    return passed;
  }

  // Ends only the attachment cache, which from then on serves no stored copies either. Loading
  // mail and the clean-up go on.
  const stopImports = async () => (await files.get())?.attachmentCache.dispose();
  const subscriptions = new DisposableStack();
  const periodic = startPeriodicReconciliation(dependency, reconcile);
  subscriptions.defer(periodic.dispose);
  subscriptions.defer(policy.subscribe(reconcile));
  subscriptions.defer(options.onCatchUpNeeded(cache.catchUp));
  options.attachmentImportSignal.addEventListener('abort', stopImports, {
    signal: lifecycleSignal,
  });
  // Not awaited, so that the settings and the state are available before the file store is ready.
  void files.ensureCacheCleanup();
  // Kept so that dispose can wait for it.
  const startupCleanup = cleanUpIfOverdue();

  return {
    settings,
    files,
    reconcile,
    getState: (): AccountOfflineState => ({
      nextReconcileAt: periodic.getNextReconcileAt(),
      rangeTasks: [...cache.tasks.getValue().values()],
      cleanup: files.getCleanupStatus(),
    }),
    // The subscriptions go first, so that no new pass is set off while the running work settles.
    // The settings go last, because that work still reads the policy.
    async dispose(): Promise<void> {
      subscriptions.dispose();
      await Promise.allSettled([cache.dispose(), files.dispose(), startupCleanup]);
      await settings.dispose();
    },
  };
}
