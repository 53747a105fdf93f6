/*
 * Turns the items that a sync applied into payloads that name what to update and what to delete.
 * Both converters reduce the items to one result per id and read modified rows through the DAO, so
 * they must run after the changes were stored.
 */
import type { EitherResult } from 'corvane-err-utils';
import {
  isMailFolder,
  type StorageFolder,
  type StorageSyncItem,
  type StorageTag,
  SyncAction,
} from 'corvane-incremental-sync';
import type { MailFolderDAO, MailTagDAO } from '../storage/dataDb/index.ts';
import {
  convertStorageFolderToMailFolder,
  convertStorageTagToITag,
} from '../storageHandler/index.ts';

export function converFolderSyncDataToCoreSDKPushData(
  folderDAO: MailFolderDAO,
  items: StorageSyncItem<StorageFolder>[],
) {
  // Folders of other types are kept from the pages, their deletions included.
  const mailFolders = items.filter(({ data }) => isMailFolder(data.type));
  const { updated, deletedIds } = summarize(mailFolders, folderDAO.queryById);
  return {
    updateFolders: updated.map(convertStorageFolderToMailFolder),
    deleteFolderIds: deletedIds,
  };
}

export function converTagSyncDataToCoreSDKPushData(
  tagDAO: MailTagDAO,
  items: StorageSyncItem<StorageTag>[],
) {
  const { updated, deletedIds } = summarize(items, tagDAO.queryById);
  return { updateTags: updated.map(convertStorageTagToITag), deleteTagIds: deletedIds };
}

/** Only the last item of each id counts, since a payload cannot express an order. */
function summarize<Data extends { id: string }>(
  items: StorageSyncItem<Data>[],
  readStored: (id: string) => EitherResult<Data | undefined>,
) {
  const updated: Data[] = [];
  const deletedIds: string[] = [];
  // A later item replaces an earlier one with the same id: modify a, modify b, delete b yields a
  // as updated and b as deleted.
  for (const { action, data } of new Map(items.map((item) => [item.data.id, item])).values()) {
    if (action === SyncAction.Delete) deletedIds.push(data.id);
    else if (action === SyncAction.Add) updated.push(data);
    else if (action === SyncAction.Modify) {
      // A modification may be partial; the stored row is complete.
      const stored = readStored(data.id);
      // If the row cannot be read or is gone, the possibly partial item is sent instead.
      updated.push((stored.isOk() && stored.value) || data);
    }
  }
  return { updated, deletedIds };
}
