/*
 * Adapts the database functions for sync keys, folders and tags to the storage interfaces that the
 * sync code expects. Each factory binds one database and returns an object whose methods mostly
 * pass straight through, errors included. The tag update is the exception, since it merges partial
 * changes itself.
 */
import { ok } from 'corvane-err-utils';
import {
  type DataStorage,
  mailFolderTypes,
  type StorageFolder,
  type StorageTag,
  type SyncKeyStorage,
} from 'corvane-incremental-sync';
import {
  addOrReplaceFolder,
  addOrReplaceMailTag,
  deleteAllFolders,
  deleteAllMailTags,
  deleteFolderBy,
  deleteMailTagById,
  getAllMailTags,
  getSyncKey,
  queryFoldersBy,
  queryMailTagById,
  updateFolder,
  updateSyncKey,
} from '../storage/dataDb/index.ts';
import type { Database } from '../storage/index.ts';

export function createIncrementalSyncSyncKeyStorageImpl(database: Database): SyncKeyStorage {
  return {
    // A key that was never stored is read as an empty string instead of undefined.
    get: (storageKey) => getSyncKey(database, storageKey).applyOnOk((syncKey) => syncKey ?? ''),
    update: (storageKey, syncKey) => updateSyncKey(database, storageKey, syncKey),
  };
}

export function createIncrementalSyncFolderStorageImpl(
  database: Database,
): DataStorage<StorageFolder> {
  return {
    add: (folder) => addOrReplaceFolder(database, folder),
    update: (folder) => updateFolder(database, folder),
    delete: (folder) => deleteFolderBy(database, folder),
    // A full sync compares against this result, so it reports only folders of these types as
    // vanished.
    getAll: () => queryFoldersBy(database, { types: mailFolderTypes }),
    deleteAll: () => deleteAllFolders(database),
  };
}

export function createIncrementalSyncMailTagStorageImpl(
  database: Database,
): DataStorage<StorageTag> {
  return {
    add: (tag) => addOrReplaceMailTag(database, tag),
    update(changes) {
      const stored = queryMailTagById(database, changes.id);
      if (stored.isErr()) return stored;
      // An unknown tag is not created from a partial change. Zero is a success, so the remaining
      // items are still applied.
      if (!stored.value) return ok(0);
      // Null and undefined mean "not given" and keep the stored value, while 0, false and an empty
      // string overwrite it. A change with just a colour keeps the name.
      const given = Object.entries(changes).filter(([, value]) => value != null);
      return addOrReplaceMailTag(database, { ...stored.value, ...Object.fromEntries(given) });
    },
    delete: ({ id }) => deleteMailTagById(database, id),
    getAll: () => getAllMailTags(database),
    deleteAll: () => deleteAllMailTags(database),
  };
}
