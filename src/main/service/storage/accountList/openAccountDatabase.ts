/*
 * Opens the account list and hands out a repository on its connection, together with the function
 * that closes that connection. openChecked connects, aligns the tables and runs SQLite's quick
 * check. openOrRestore calls it once more if the failure means damage and the copy could be
 * restored; other failures are thrown on to wrapRepoOp.
 */
import BetterSqlite3 from 'better-sqlite3';
import type { EitherResult } from 'corvane-err-utils';
import { alignTables } from '../database/alignTables.ts';
import { openConnection, sqliteCodeOf } from '../database/createDatabaseInstance.ts';
import { isDatabaseLost, restoreDatabase } from '../database/databaseCopy.ts';
import { persistentJournal } from '../database/databaseFiles.ts';
import { isCorruptDatabase } from '../database/isCorruptDatabase.ts';
import { wrapRepoOp } from '../database/wrapRepoOp.ts';
import { type AccountRepository, createAccountRepository } from './accountRepository.ts';
import { accountTables } from './accountTables.ts';

/** The open account list. */
export interface AccountDatabase {
  accountRepository: AccountRepository;
  close(): Promise<EitherResult<void>>;
}

/**
 * Opens account.db, creates or aligns its tables, and makes sure that it can be read. A damaged file is
 * replaced by its copy.
 */
export function openAccountDatabase(path: string): Promise<EitherResult<AccountDatabase>> {
  return wrapRepoOp(() => {
    // This comes before the first connection, so that a restored file is the one that gets opened
    // and checked.
    if (isDatabaseLost(path)) restoreDatabase(path);
    const connection = openOrRestore(path);
    return {
      accountRepository: createAccountRepository(connection),
      close: () => wrapRepoOp(() => void connection.close(), 'close account list failed'),
    };
  }, 'open account list failed');
}

function openOrRestore(path: string): BetterSqlite3.Database {
  try {
    return openChecked(path);
  } catch (exception) {
    const isDamaged = isCorruptDatabase({ errcode: sqliteCodeOf(exception) });
    // There is a single retry: if the restored file fails as well, that exception goes to the
    // caller.
    if (isDamaged && restoreDatabase(path)) return openChecked(path);
    throw exception;
  }
}

function openChecked(path: string): BetterSqlite3.Database {
  const connection = openConnection(path);
  try {
    connection.exec(persistentJournal);
    alignTables(connection, accountTables);
    const checked = connection.pragma('quick_check(1)', { simple: true });
    if (checked === 'ok') return connection;
    // quick_check reports damage as text instead of throwing. The code SQLITE_CORRUPT lets
    // openOrRestore judge it like an error raised by SQLite itself.
    throw new BetterSqlite3.SqliteError(String(checked), 'SQLITE_CORRUPT');
  } catch (exception) {
    // The connection must be closed before the exception leaves, because openOrRestore may replace
    // the file next.
    connection.close();
    throw exception;
  }
}
