/*
 * Reads and stores one sync key per storage key; an unknown storage key yields undefined, and
 * storing again overwrites the old value.
 */
import type { Database } from '../database/createDatabaseInstance.ts';

export function getSyncKey(database: Database, storageKey: string) {
  return database
    .get<{ synckey: string }>('SELECT synckey FROM SyncKey WHERE key = ?', [storageKey])
    .applyOnOk((row) => row?.synckey);
}

export function updateSyncKey(database: Database, storageKey: string, syncKey: string) {
  return database.run('INSERT OR REPLACE INTO SyncKey VALUES (?, ?)', [storageKey, syncKey]);
}
