import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { SyncAction } from './constants.ts';
import type { DataStorage, StorageSyncItem } from './records.ts';

const operations: Record<number, 'add' | 'update' | 'delete'> = {
  [SyncAction.Add]: 'add',
  [SyncAction.Modify]: 'update',
  [SyncAction.Delete]: 'delete',
};

/** Applies the items strictly in order and reports the first failure. */
export function mergeDataToStorage<Data>(
  storage: Pick<DataStorage<Data>, 'add' | 'update' | 'delete'>,
  items: readonly StorageSyncItem<Data>[],
): EitherResult<undefined> {
  let cause: BasicError | undefined;
  for (const { action, data } of items) {
    const operation = operations[action];
    if (!operation) {
      console.warn(`mergeDataToStorage: unknown action: ${action}`);
      continue;
    }
    const result = storage[operation](data);
    if (result.isErr()) cause ??= result.value;
  }
  return cause
    ? err({ code: GlobalErrCode.STORAGE_OP_ERROR, reason: 'storage operation error', cause })
    : ok();
}
