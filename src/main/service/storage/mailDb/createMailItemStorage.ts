/*
 * Opens mail.db as a `MailItemStorage` with its tables and search index in place. Later statements
 * run through `attempt`, which turns exceptions into error results and, at the first sign of
 * corruption, leaves a marker file beside the database. While that marker exists, opening returns
 * an error before it touches the database.
 */
import { existsSync, writeFileSync } from 'node:fs';
import type BetterSqlite3 from 'better-sqlite3';
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getLogger } from '../../../monitor/logger.ts';
import { requestErrorToString } from '../../../monitor/requestErrorToString.ts';
import { alignTables } from '../database/alignTables.ts';
import { createCheckpointer } from '../database/createCheckpointer.ts';
import { type DatabaseResult, sqliteCodeOf } from '../database/createDatabaseInstance.ts';
import { isCorruptDatabase } from '../database/isCorruptDatabase.ts';
import { openCache } from '../database/openCache.ts';
import { corruptionMarkerOf, type MailItemStorage } from './mailItemStorage.ts';
import { mailTables } from './mailTables.ts';
import { createSearchTables } from './searchTables.ts';

const logger = getLogger('main.service.database');

/** The driver would keep 16 MB, a second time beside the system's own cache of the file. */
const pageCacheKilobytes = 2048;

/** Opens mail.db and aligns its tables. */
export function createMailItemStorage(path: string): DatabaseResult<MailItemStorage> {
  const code = GlobalErrCode.DESKTOP_INIT_MAIL_DB_UNKNOWN_ERROR;
  if (existsSync(corruptionMarkerOf(path))) {
    return err({ code, errcode: 'SQLITE_CORRUPT', reason: 'the last run found mail.db corrupt' });
  }

  // Declared outside the `try` so that the `catch` can close a connection whose setup failed
  // halfway. It stays undefined when `openCache` itself throws.
  let opened: BetterSqlite3.Database | undefined;
  let isDamaged = false;

  function attempt<T>(operation: () => T, describe: Parameters<MailItemStorage['attempt']>[1]) {
    try {
      return ok(operation());
    } catch (cause) {
      const message = cause instanceof Error ? cause.message : String(cause);
      // `describe` is spread first, so `cause` and `errcode` replace whatever it set under these
      // names.
      const error = { ...describe(message), cause, errcode: sqliteCodeOf(cause) };
      if (isCorruptDatabase(error)) markDamaged();
      return err(error);
    }
  }

  function markDamaged(): void {
    if (isDamaged) return;
    // Set before the write, so that a failing write is logged once and not repeated by each
    // further corrupt statement.
    isDamaged = true;
    logger.error('mail.db is corrupt and will be rebuilt at the next start');
    try {
      writeFileSync(corruptionMarkerOf(path), '');
    } catch (exception) {
      logger.error('marking mail.db as corrupt failed', exception);
    }
  }

  try {
    // Lets the file shrink.
    const connection = openCache(path, 'PRAGMA auto_vacuum = INCREMENTAL');
    opened = connection;
    // A negative `cache_size` counts KiB instead of pages: -2048 is 2 MiB whatever the page size.
    connection.pragma(`cache_size = -${pageCacheKilobytes}`);
    alignTables(connection, mailTables);
    // Its triggers are created on `StorageMail`, so that table must exist by now.
    createSearchTables(connection);
    const checkpointer = createCheckpointer(connection);
    return ok({
      connection,
      attempt,
      isDamaged: () => isDamaged,
      checkpointIfDue: checkpointer.checkpointIfDue,
      async close() {
        // The checkpointer was given this same connection, so it has to stop before the connection
        // closes.
        await checkpointer.stop();
        connection.close();
      },
    });
  } catch (exception) {
    opened?.close();
    const reason = `createMailItemStorage failed: ${requestErrorToString(exception)}`;
    return err({ code, reason, errcode: sqliteCodeOf(exception) });
  }
}
