import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getLogger } from '../../../monitor/logger.ts';
import {
  createDatabaseInstance,
  type Database,
  type DatabaseResult,
} from './createDatabaseInstance.ts';
import { isDatabaseLost, restoreDatabase, updateCopy } from './databaseCopy.ts';
import { persistentJournal, removeDatabase } from './databaseFiles.ts';
import { isCorruptDatabase } from './isCorruptDatabase.ts';

const logger = getLogger('main.service.storage');

const preparation = `
  ${persistentJournal};
  CREATE TABLE IF NOT EXISTS Entry (key TEXT PRIMARY KEY, value TEXT NOT NULL)`;

/** A SQLite file that holds one text under each key. */
export interface KeyValueStore {
  get(key: string): DatabaseResult<string | undefined>;
  set(key: string, value: string): DatabaseResult<undefined>;
  /** Removes an entry; one with another value than the expected one stays. Case does not count. */
  delete(key: string, expectedValue?: string): DatabaseResult<undefined>;
  close(): DatabaseResult<undefined>;
}

/**
 * Opens a store. A damaged file is replaced by its copy, or else by a new one with all that can still
 * be read.
 */
export async function openKeyValueStore(path: string): Promise<EitherResult<KeyValueStore>> {
  const store = (database: Database) => storeIn(database, path);
  if (isDatabaseLost(path)) restoreDatabase(path);
  const opened = openDatabase(path);
  if (opened.isOk() || !isCorruptDatabase(opened.value)) return opened.applyOnOk(store);
  logger.error(`rebuild the damaged database: ${opened.value.reason}`);
  if (restoreDatabase(path)) return openDatabase(path).applyOnOk(store);
  const entries = readDamagedEntries(path);
  const removed = await removeDatabase(path);
  if (removed.isErr()) return removed;
  return openDatabase(path)
    .applyOnOk(store)
    .applyOnOk((rebuilt) => {
      for (const [key, value] of entries) rebuilt.set(key, value);
      return rebuilt;
    });
}

/** A damaged page takes only the values on it: a login must not go with a large neighbour. */
function readDamagedEntries(path: string): [key: string, value: string][] {
  const database = createDatabaseInstance(path);
  if (database.open().isErr()) return [];
  const store = storeIn(database, path);
  const keys = database.all<{ key: string }>('SELECT key FROM Entry');
  const entries = (keys.isOk() ? keys.value : []).flatMap(({ key }): [string, string][] => {
    const value = store.get(key);
    return value.isOk() && value.value !== undefined ? [[key, value.value]] : [];
  });
  database.close();
  return entries;
}

function openDatabase(path: string): DatabaseResult<Database> {
  const database = createDatabaseInstance(path);
  const opened = database.open();
  if (opened.isErr()) return opened;
  const created = database.exec(preparation);
  // Damage may lie in a page that creating the table does not touch. These files are small.
  const checked = created.isErr()
    ? created
    : database.get<{ quick_check: string }>('PRAGMA quick_check(1)');
  if (checked.isOk() && checked.value?.quick_check === 'ok') return ok(database);
  database.close();
  if (checked.isErr()) return checked;
  return err({
    code: GlobalErrCode.STORAGE_OP_ERROR,
    errcode: 'SQLITE_CORRUPT',
    reason: `${path} is damaged: ${checked.value?.quick_check}`,
  });
}

function storeIn(database: Database, path: string): KeyValueStore {
  const write = (sql: string, ...values: string[]) =>
    database.run(sql, values).applyOnOk(({ changes }) => {
      if (changes > 0) updateCopy(path);
      return undefined;
    });
  return {
    get: (key) =>
      database
        .get<{ value: string }>('SELECT value FROM Entry WHERE key = ?', [key])
        .applyOnOk((row) => row?.value),
    set: (key, value) =>
      write('INSERT OR REPLACE INTO Entry (key, value) VALUES (?, ?)', key, value),
    delete: (key, expectedValue) =>
      expectedValue === undefined
        ? write('DELETE FROM Entry WHERE key = ?', key)
        : write('DELETE FROM Entry WHERE key = ? AND value = ? COLLATE NOCASE', key, expectedValue),
    close: () => database.close(),
  };
}
