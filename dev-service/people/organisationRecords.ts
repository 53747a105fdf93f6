import type { Database } from 'better-sqlite3';
import { RecordStore } from '../mailbox/RecordStore.ts';

/** Records that belong to the organisation and not to one of its accounts. */
export function openOrganisationRecords(database: Database): RecordStore {
  return new RecordStore(database, 0);
}
