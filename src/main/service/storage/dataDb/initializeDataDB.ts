/*
 * Prepares an account's folder and tag database: it creates the directory, opens the file, checks
 * it, creates missing tables and adds columns that older files lack. The steps run in a fixed
 * order on one database, and the first failure closes it and is returned. On success the caller
 * gets the database open and has to close it.
 */
import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { SyncKeyStorageKey } from 'corvane-incremental-sync';
import { getLogger } from '../../../monitor/logger.ts';
import {
  createDatabaseInstance,
  type Database,
  type DatabaseResult,
} from '../database/createDatabaseInstance.ts';
import { openCache } from '../database/openCache.ts';

const logger = getLogger('main.service.datadb');

/** Only ever append here: tags are inserted by column position. */
const laterMailTagColumns = {
  ai: 'INTEGER',
  aiDescription: 'TEXT',
  aiTagType: 'TEXT',
  aiTagInitialized: 'INTEGER',
  sortOrder: 'TEXT',
};

/** Opens an account's folder and tag database, creating or upgrading its tables. */
export function initializeDataDB(path: string): DatabaseResult<Database> {
  try {
    // With `recursive` an existing directory is no error. The mode gives access to the owner
    // alone, and applies only to directories created here.
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  } catch (cause) {
    const reason = `mkdir ${path} error. cause by ${cause instanceof Error ? cause.message : ''}`;
    logger.error(reason);
    return err({ code: GlobalErrCode.IO_CREATE_FOLDER_ERROR, reason });
  }
  const database = createDatabaseInstance(path, openCache);
  const opened = database.open();
  if (opened.isErr()) return opened;

  const upgrades = [extendMailTagTable, extendFolderTable];
  for (const step of [checkIntegrity, createTable, ...upgrades]) {
    const done = step(database);
    if (done.isOk()) continue;
    // A failure to close is only logged, so that the caller learns the cause of the failed step.
    const closed = database.close();
    if (closed.isErr()) {
      const { code, errcode, reason } = closed.value;
      logger.error(
        `close db after failed initialization failed. code: ${code}, errcode: ${errcode}, reason: ${reason}`,
      );
    }
    return done;
  }
  return ok(database);
}

/** The file is small enough to check in full at every start. */
function checkIntegrity(database: Database): DatabaseResult<undefined> {
  const checked = database.get<{ quick_check: string }>('PRAGMA quick_check(1)');
  if (checked.isErr()) return checked;
  const reason = checked.value?.quick_check ?? 'ok';
  if (reason === 'ok') return ok();
  // quick_check reports damage as a row, not as a failed statement, so the error is built here
  // with SQLite's code for a corrupt file.
  return err({ code: GlobalErrCode.STORAGE_OP_ERROR, errcode: 'SQLITE_CORRUPT', reason });
}

export function createTable(database: Database): DatabaseResult<undefined> {
  // Each entry becomes a column definition, such as 'ai INTEGER'. They go at the end of the table,
  // so a new table has the same column order as an upgraded one.
  const laterColumns = Object.entries(laterMailTagColumns).map((column) => column.join(' '));
  // IF NOT EXISTS leaves an older table as it is, which is why the upgrade steps must follow.
  return database.exec(`
    CREATE TABLE IF NOT EXISTS SyncKey (key TEXT NOT NULL PRIMARY KEY, synckey TEXT NOT NULL);
    CREATE TABLE IF NOT EXISTS Folder (
      id TEXT NOT NULL, name TEXT NOT NULL, parentId TEXT, pop INTEGER, type INTEGER NOT NULL,
      unread INTEGER, "order" INTEGER, total INTEGER, PRIMARY KEY (id, type)
    );
    CREATE TABLE IF NOT EXISTS MailTag (
      id TEXT NOT NULL PRIMARY KEY, name TEXT, color TEXT, beebox INTEGER, mailTotal INTEGER,
      mailUnread INTEGER, pop INTEGER, ${laterColumns.join(', ')}
    );
  `);
}

/**
 * Adds the missing columns in their declared order and stops at the first failure. Columns that
 * exist are skipped, so a later run goes on where this one ended: a table that has only `ai` gets
 * the other four.
 */
export function extendMailTagTable(database: Database): DatabaseResult<undefined> {
  const columns = database.all<{ name: string }>("SELECT name FROM pragma_table_info('MailTag')");
  if (columns.isErr()) return columns;
  for (const [name, type] of Object.entries(laterMailTagColumns)) {
    if (columns.value.some((column) => column.name === name)) continue;
    logger.info(`Adding column ${name} to MailTag table`);
    const added = database.exec(`ALTER TABLE MailTag ADD COLUMN ${name} ${type}`);
    if (added.isErr()) {
      logger.error(`Failed to add column ${name}: ${added.value.reason}`);
      return added;
    }
    logger.info(`Successfully added column ${name}`);
  }
  return ok();
}

/** Without their sync key the folders are fetched again, and so get their totals. */
function extendFolderTable(database: Database): DatabaseResult<undefined> {
  const column = database.get("SELECT 1 FROM pragma_table_info('Folder') WHERE name = 'total'");
  if (column.isErr()) return column;
  // A table that createTable has just made already has the column, so its sync key is left alone.
  if (column.value) return ok();
  // Both statements must take effect together. If the column were added but the key kept, the next
  // start would find `total` and never delete the key.
  return database.transaction(() =>
    database.exec(`
      ALTER TABLE Folder ADD COLUMN total INTEGER;
      DELETE FROM SyncKey WHERE key = '${SyncKeyStorageKey.FolderListSyncKeyStorageKey}';
    `),
  );
}
