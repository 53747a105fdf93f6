import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ItemsSyncResponse } from './records.ts';

export interface SyncService<Outcome> {
  /** Fetches the changes since a sync key. Overlapping calls are rejected, not queued. */
  sync(syncKey: string): Promise<EitherResult<Outcome>>;
  isSyncing(): boolean;
}

export function createSyncService<Outcome>(
  name: string,
  fetchChanges: SyncService<Outcome>['sync'],
): SyncService<Outcome> {
  let isSyncing = false;
  return {
    async sync(syncKey) {
      if (isSyncing) {
        const reason = `${name} sync is syncing`;
        return err({ code: GlobalErrCode.SYNC_SERVICE_IS_SYNCING, reason });
      }
      isSyncing = true;
      try {
        return await fetchChanges(syncKey);
      } finally {
        isSyncing = false;
      }
    },
    isSyncing: () => isSyncing,
  };
}

export const unexpectedResponse = (reason: string) =>
  err({ code: GlobalErrCode.SYNC_SERVICE_UNEXPECT_RESPONSE_DATA, reason });

export const missingSyncKey = () =>
  err({ code: GlobalErrCode.SYNC_SERVICE_RESPONSE_SYNC_KEY_MISSING, reason: 'syncKey is empty.' });

/** The single block of an items response. */
export function readBlock<Item>(name: string, { folders }: ItemsSyncResponse<Item>) {
  const block = folders?.length === 1 ? folders[0] : undefined;
  if (!block) return unexpectedResponse(`${name} folders is empty or length !== 1.`);
  return ok({ ...block, items: block.items ?? [] });
}
