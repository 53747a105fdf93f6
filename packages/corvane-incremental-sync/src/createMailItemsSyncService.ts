import { type EitherResult, ok } from 'corvane-err-utils';
import { DefaultWindowSize, getMailFolderType, type ProcessType } from './constants.ts';
import type { MailItem } from './coreApiMail.ts';
import type { ItemsSyncEntry, ItemsSyncResponse } from './records.ts';
import { missingSyncKey, readBlock, unexpectedResponse } from './syncService.ts';

export interface MailBatch {
  processType: ProcessType;
  /** For a full sync: the folder's newest mail, newest first. */
  items: MailItem[];
  newSyncKey: string;
  /** More changes follow; after a full sync, that older mail exists. */
  more: boolean;
  unreadCount?: number;
}

export interface MailPage {
  /** Newest first. */
  items: MailItem[];
  hasMore: boolean;
}

export interface MailItemsClient {
  requestItems(folders: ItemsSyncEntry[]): Promise<EitherResult<ItemsSyncResponse<MailItem>>>;
}

/** Fetches the mail of one folder, one batch per call. */
export function createMailItemsSyncService(client: MailItemsClient, folderId: string) {
  const folderType = getMailFolderType(folderId);

  async function fetchBlock(entry: Omit<ItemsSyncEntry, 'folderType'>) {
    const response = await client.requestItems([{ folderId, folderType, ...entry }]);
    return response.isErr() ? response : readBlock('mail', response.value);
  }

  return {
    async fetchChanges(
      syncKey: string,
      windowSize = DefaultWindowSize,
    ): Promise<EitherResult<MailBatch>> {
      const block = await fetchBlock({ syncKey, windowSize });
      if (block.isErr()) return block;
      const { syncKey: newSyncKey, items, more = false, forceFullSync, unreadCount } = block.value;
      if (!newSyncKey) return missingSyncKey();
      const processType = forceFullSync || syncKey === '' ? 'fullSync' : 'incrementalSync';
      if (more && processType === 'incrementalSync' && newSyncKey === syncKey) {
        return unexpectedResponse(`Sync key did not advance. folderId:[${folderId}]`);
      }
      return ok({ processType, items, newSyncKey, more, unreadCount });
    },

    /** Fetches mail older than `oldestItemId`, or the newest mail without one. */
    async fetchPage(
      syncKey: string,
      windowSize: number,
      oldestItemId = '',
    ): Promise<EitherResult<MailPage>> {
      const block = await fetchBlock({ syncKey, oldestItemId, windowSize });
      return block.applyOnOk(({ items, more = false }) => ({ items, hasMore: more }));
    },
  };
}
