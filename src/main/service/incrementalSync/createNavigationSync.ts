/*
 * Keeps one account's folder and tag lists in the database in step with the core API and sends the
 * changes to the pages. Both lists take the same path: read the sync key, fetch what changed
 * since, store the changes with the new key, build a payload, dispatch it. The two syncs share the
 * database, the lifecycle signal and a set of lists whose latest commit failed. Folder and tag
 * counts can also be announced from the stored rows, or a folder's unread count changed, without a
 * fetch.
 */
import { PushEventName } from 'corvane-core-sdk/events';
import { type EitherResult, ok } from 'corvane-err-utils';
import {
  type CoreApiHttpClient,
  CoreApiRequestClient,
  createFolderSyncServiceV2,
  createMailTagSyncServiceV2,
  type StorageSyncItem,
  SyncKeyStorageKey,
} from 'corvane-incremental-sync';
import { coalesce } from 'corvane-utils';
import {
  createMailFolderDAO,
  createMailTagDAO,
  type FolderUnreadCount,
} from '../storage/dataDb/index.ts';
import type { Database } from '../storage/index.ts';
import {
  convertStorageFolderToMailFolder,
  convertStorageTagToITag,
  type ITag,
  type MailFolder,
} from '../storageHandler/index.ts';
import { createFolderDataProcessor, createMailTagDataProcessor } from './dataProcessors.ts';
import {
  converFolderSyncDataToCoreSDKPushData,
  converTagSyncDataToCoreSDKPushData,
} from './navigationPayloads.ts';
import {
  createIncrementalSyncFolderStorageImpl,
  createIncrementalSyncMailTagStorageImpl,
  createIncrementalSyncSyncKeyStorageImpl,
} from './storageImplementations.ts';
import type { DispatchToPages } from './syncEvents.ts';

const { FolderListSyncKeyStorageKey, MailTagListSyncKeyStorageKey } = SyncKeyStorageKey;

/**
 * Leaves out names and other fields, so a push built with it carries nothing but counts.
 */
const pickCounts = ({ id, total, unread }: MailFolder | ITag) => ({ id, total, unread });

export type NavigationSync = ReturnType<typeof createNavigationSync>;

/** Synchronises an account's folders and tags into data.db and tells the pages what changed. */
export function createNavigationSync({
  database,
  coreApiHttpClient,
  lifecycleSignal,
  dispatch,
  onFoldersChanged,
}: {
  database: Database;
  coreApiHttpClient: CoreApiHttpClient;
  /**
   * Checked after each fetch: once it is aborted, fetched changes are dropped instead of written.
   */
  lifecycleSignal: AbortSignal;
  dispatch: DispatchToPages;
  /**
   * Called after the pages were told of a folder change, from a sync or a local unread count, but
   * not from `announceFolderCounts`.
   */
  onFoldersChanged(): void;
}) {
  const coreApi = new CoreApiRequestClient(coreApiHttpClient);
  const folderDAO = createMailFolderDAO(database);
  const tagDAO = createMailTagDAO(database);
  const syncKeys = createIncrementalSyncSyncKeyStorageImpl(database);

  const folderService = createFolderSyncServiceV2({
    fetchFolders: (syncKey) => coreApi.requestFolders({ syncKey }),
  });
  const tagService = createMailTagSyncServiceV2({
    fetchTags: (syncKey) => coreApi.requestTags({ syncKey }),
  });
  const processFolders = createFolderDataProcessor(
    createIncrementalSyncFolderStorageImpl(database),
  );
  const processTags = createMailTagDataProcessor(createIncrementalSyncMailTagStorageImpl(database));

  // Storage keys whose latest commit failed. A failed fetch does not enter a list here, so one
  // that was stored earlier still counts as usable while the service is out of reach.
  const unwritableLists = new Set<string>();

  /** The changes and their key commit together, so a reader never sees half a list. */
  async function syncList<Outcome extends { newSyncKey: string }, Data>(
    storageKey: string,
    fetchChanges: (syncKey: string) => Promise<EitherResult<Outcome>>,
    applyChanges: (outcome: Outcome) => EitherResult<StorageSyncItem<Data>[]>,
  ): Promise<EitherResult<StorageSyncItem<Data>[]>> {
    const syncKey = syncKeys.get(storageKey);
    if (syncKey.isErr()) return syncKey;
    const outcome = await fetchChanges(syncKey.value);
    if (outcome.isErr()) return outcome;
    // The account can end while the request is in flight. An empty success skips the transaction
    // and leaves `unwritableLists` as it was.
    if (lifecycleSignal.aborted) return ok([]);
    // The key must not move on without its changes: the next fetch would start after them and they
    // would stay missing until a full sync.
    const committed = database.transaction(() => {
      const applied = applyChanges(outcome.value);
      if (applied.isErr()) return applied;
      // Swaps the result of the key update for the applied items, from which the callers build
      // their payload.
      return syncKeys.update(storageKey, outcome.value.newSyncKey).applyOnOk(() => applied.value);
    });
    if (committed.isErr()) unwritableLists.add(storageKey);
    else unwritableLists.delete(storageKey);
    return committed;
  }

  const syncFolders = coalesce(async () => {
    const applied = await syncList(
      FolderListSyncKeyStorageKey,
      folderService.sync,
      ({ processType, folders }) => processFolders({ processType, actionItems: folders }),
    );
    // Empty when nothing changed and also when the account ended during the fetch; neither is
    // worth a push.
    if (applied.isOk() && applied.value.length > 0) {
      // Has to come after the commit, because modified folders are read back from their stored
      // rows.
      const payload = converFolderSyncDataToCoreSDKPushData(folderDAO, applied.value);
      dispatch(PushEventName.MailNavigationUpdate, payload);
      onFoldersChanged();
    }
    return applied;
  });

  const syncTags = coalesce(async () => {
    const applied = await syncList(
      MailTagListSyncKeyStorageKey,
      tagService.sync,
      ({ processType, tags }) => processTags({ processType, actionItems: tags }),
    );
    if (applied.isOk()) {
      const payload = converTagSyncDataToCoreSDKPushData(tagDAO, applied.value);
      dispatch(PushEventName.MailNavigationUpdate, payload);
    }
    return applied;
  });

  // The key is committed together with the list, so it can serve as the mark that the list exists.
  // A failed read counts as not stored.
  function isStored(storageKey: string): boolean {
    const syncKey = syncKeys.get(storageKey);
    return syncKey.isOk() && syncKey.value !== '';
  }

  return {
    folderDAO,
    tagDAO,
    syncFolders,
    syncTags,

    /** Waits for the service only if a list has never been stored. Resolves to whether both are usable. */
    async ensureStored(): Promise<boolean> {
      // A list that has its key contributes a plain `true` and causes no request; the others load
      // in parallel. Their errors are not examined here, since the return below judges by the
      // stored state.
      await Promise.all([
        isStored(FolderListSyncKeyStorageKey) || syncFolders(),
        isStored(MailTagListSyncKeyStorageKey) || syncTags(),
      ]);
      // Both checks are needed: a list can still have its key from an earlier run although its
      // latest commit failed.
      return unwritableLists.size === 0 && Object.values(SyncKeyStorageKey).every(isStored);
    },

    /** For pages that may have got older counts since, with the late response to a write. */
    announceFolderCounts(): void {
      const folders = folderDAO.getAll();
      if (folders.isErr()) return;
      const updateFolders = folders.value.map(convertStorageFolderToMailFolder).map(pickCounts);
      dispatch(PushEventName.MailNavigationUpdate, { updateFolders });
    },

    // Works like `announceFolderCounts`: reads the stored rows, and drops the announcement if that
    // fails.
    announceTagCounts(): void {
      const tags = tagDAO.getAll();
      if (tags.isErr()) return;
      const updateTags = tags.value.map(convertStorageTagToITag).map(pickCounts);
      dispatch(PushEventName.MailNavigationUpdate, { updateTags });
    },

    // Changes the stored count without touching the sync key, then pushes the folder. Database
    // errors go back to the caller; a folder that is not there is a success without a push.
    updateFolderUnreadCount(count: FolderUnreadCount): EitherResult<undefined> {
      const updated = folderDAO.updateFolderUnreadCount(count);
      if (updated.isErr()) return updated;
      if (!updated.value) return ok();
      // `count` is not a whole folder, but the payload needs one, so the row is read back after
      // the update.
      const folder = folderDAO.queryById(count.folderId);
      if (folder.isErr()) return folder;
      if (!folder.value) return ok();
      const updateFolders = [convertStorageFolderToMailFolder(folder.value)];
      dispatch(PushEventName.MailNavigationUpdate, { updateFolders });
      onFoldersChanged();
      return ok();
    },
  };
}
