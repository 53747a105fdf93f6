import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { FolderType, type ProcessType } from './constants.ts';
import type { ItemsSyncResponse, TagItem } from './records.ts';
import { createSyncService, missingSyncKey, readBlock, unexpectedResponse } from './syncService.ts';

export interface TagSyncOutcome {
  newSyncKey: string;
  tags: TagItem[];
  processType: ProcessType;
}

/** Collects all pages before it returns, so a failed page never advances the stored key. */
export function createMailTagSyncServiceV2({
  fetchTags,
}: {
  fetchTags(syncKey: string): Promise<EitherResult<ItemsSyncResponse<TagItem>>>;
}) {
  return createSyncService<TagSyncOutcome>('mail tag', async (syncKey) => {
    const outcome: TagSyncOutcome = {
      newSyncKey: syncKey,
      tags: [],
      processType: 'incrementalSync',
    };
    while (true) {
      const response = await fetchTags(outcome.newSyncKey);
      if (response.isErr()) return response;
      const read = readBlock('tags', response.value);
      if (read.isErr()) return read;
      const block = read.value;
      if (!block.syncKey) return missingSyncKey();
      if (block.folderType !== FolderType.Tag) {
        return err({
          code: GlobalErrCode.SYNC_SERVICE_RESPONSE_FOLDER_TYPE_UNEXPECTED,
          reason: 'folderType is unexpected.',
        });
      }
      if (block.more && block.syncKey === outcome.newSyncKey) {
        return unexpectedResponse('Sync key of the tags did not advance.');
      }
      outcome.tags.push(...block.items);
      outcome.newSyncKey = block.syncKey;
      if (block.forceFullSync) outcome.processType = 'fullSync';
      if (!block.more) return ok(outcome);
    }
  });
}
