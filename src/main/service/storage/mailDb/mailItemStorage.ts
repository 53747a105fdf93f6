import type BetterSqlite3 from 'better-sqlite3';
import type { BasicError } from 'corvane-err-utils';
import type { DatabaseResult } from '../database/createDatabaseInstance.ts';

/** The open mail.db. */
export interface MailItemStorage {
  /** Don't hold a transaction across an `await`: the writes of others would become part of it. */
  connection: BetterSqlite3.Database;
  /** Runs statements on `connection`, turns an exception into an error and watches for corruption. */
  attempt<T>(operation: () => T, describe: (message: string) => BasicError): DatabaseResult<T>;
  /** Bulk writers await this between their transactions, which keeps the disk off the event loop. */
  checkpointIfDue(minimum?: number): Promise<void>;
  isDamaged(): boolean;
  close(): Promise<void>;
}

/**
 * mail.db is too large to check at every start. When a statement finds it corrupt, this file tells
 * the next start to rebuild it.
 */
export function corruptionMarkerOf(mailDbPath: string): string {
  return `${mailDbPath}-corrupt`;
}
