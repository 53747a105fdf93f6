/*
 * Converts the items of a sync outcome to rows, writes them and returns the actions from which
 * payloads are built. Folders and tags share one implementation and differ in their storage and
 * converter. A full sync empties the storage before it writes. No transaction is opened here, so
 * the caller has to provide one if clearing and writing are to succeed or fail together.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import {
  convertCoreApiFolderToStorageFolder,
  convertCoreApiTagToStorageTag,
  type DataStorage,
  mergeDataToStorage,
  type ProcessType,
  type StorageFolder,
  type StorageSyncItem,
  type StorageTag,
  SyncAction,
} from 'corvane-incremental-sync';
import { getLogger } from '../../monitor/logger.ts';
import { isRecordRefused } from '../storage/database/isRecordRefused.ts';

const logger = getLogger('main.service.incrementalSync');

/** Applies a sync outcome and returns what it did, including what a full sync made vanish. */
export type DataProcessor<Item, Data> = (outcome: {
  processType: ProcessType;
  actionItems: Item[];
}) => EitherResult<StorageSyncItem<Data>[]>;

export const createFolderDataProcessor = (storage: DataStorage<StorageFolder>) =>
  createDataProcessor(storage, convertCoreApiFolderToStorageFolder);

export const createMailTagDataProcessor = (storage: DataStorage<StorageTag>) =>
  createDataProcessor(storage, convertCoreApiTagToStorageTag);

/** One that the database refuses must not keep the others from being stored. */
function leaveOutRefused<Data extends { id: string }>(
  write: (data: Data) => EitherResult<unknown>,
): (data: Data) => EitherResult<unknown> {
  return (data) => {
    const written = write(data);
    // Other errors, such as a failed write that is not about this record, are passed on.
    if (written.isOk() || !isRecordRefused(written.value.cause)) return written;
    logger.warn(`left out the record ${data.id}: ${written.value.reason}`);
    return ok();
  };
}

function createDataProcessor<Item extends { action: number }, Data extends { id: string }>(
  storage: DataStorage<Data>,
  convert: (item: Item) => Data,
): DataProcessor<Item, Data> {
  // Reads the rows before deleting them, since the caller compares them with the new list.
  function clear(): EitherResult<Data[]> {
    const stored = storage.getAll();
    return stored.isErr() ? stored : storage.deleteAll().applyOnOk(() => stored.value);
  }

  const writes = {
    add: leaveOutRefused(storage.add),
    update: leaveOutRefused(storage.update),
    delete: storage.delete,
  };

  return ({ processType, actionItems }) => {
    const cleared = processType === 'fullSync' ? clear() : ok([]);
    if (cleared.isErr()) return cleared;
    const items = actionItems.map((item) => ({ action: item.action, data: convert(item) }));
    // If a, b and c were stored and a full sync lists a and c, b is reported as deleted. In an
    // incremental sync nothing was cleared, so nothing can vanish.
    const listed = new Set(items.map(({ data }) => data.id));
    const vanished = cleared.value
      .filter(({ id }) => !listed.has(id))
      .map((data) => ({ action: SyncAction.Delete, data }));
    // The vanished rows are only reported, not merged, because `clear` has already deleted them.
    return mergeDataToStorage(writes, items).applyOnOk(() => [...items, ...vanished]);
  };
}
