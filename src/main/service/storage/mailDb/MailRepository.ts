import type BetterSqlite3 from 'better-sqlite3';
import { createStatementCache, type PrepareStatement } from '../database/createDatabaseInstance.ts';
import {
  hasAttachCondition,
  noAttachCondition,
  QueryMailListSelect,
  type StorageMail,
  type StorageMailHead,
  storageMailColumnNames,
} from './storageMail.ts';

/** How far into the past a folder's cache is complete. */
export interface MailFolderHistory {
  folderId: string;
  oldestItemId: string | null;
  hasMore: boolean;
  oldestDate: number | null;
}

export interface MailWindowFilter {
  folderId: string;
  read?: boolean;
  flag?: string;
  hasAttach?: boolean;
}

export interface Pagination {
  offset: number;
  limit: number;
}

/** A change of a mail's read state that the service does not know yet. */
export interface UnsentReadMark {
  itemId: string;
  /** 0 or 1. */
  read: number;
}

/** The same for the mails of a conversation that aren't cached. */
export interface UnsentSessionMark {
  sessionId: string;
  /** 0 or 1. */
  read: number;
  /** The date of the newest mail that the user could see. */
  newestDate: number;
}

interface RemovedMail {
  itemId: string;
  sessionId: string;
  stableId: string;
}

const removedMailLimit = 10_000;
const incrementalVacuum = 2;

export interface MailPosition {
  date: number;
  itemId: string;
}

const quoted = (columns: readonly string[]) => columns.map((column) => `"${column}"`).join(', ');
const listColumns = quoted(QueryMailListSelect);
const newestFirst = 'ORDER BY date DESC, itemId DESC';

export const findWithBodySql = 'SELECT * FROM StorageMail WHERE itemId = ?';
const findHeadSql = `SELECT ${listColumns} FROM StorageMail WHERE itemId = ?`;
const insertSql = `INSERT INTO StorageMail (${quoted(storageMailColumnNames)})
  VALUES (${storageMailColumnNames.map(() => '?').join(', ')})`;

/** The statements on the cached mail. They are synchronous and throw; see `MailItemStorage.attempt`. */
export class MailRepository {
  readonly #connection: BetterSqlite3.Database;
  readonly #prepare: PrepareStatement;

  constructor(connection: BetterSqlite3.Database) {
    this.#connection = connection;
    this.#prepare = createStatementCache(connection);
  }

  transaction<T>(work: () => T): T {
    return this.#connection.transaction(work)();
  }

  findHead(itemId: string): StorageMailHead | undefined {
    return this.#prepare<StorageMailHead>(findHeadSql).get(itemId);
  }

  findWithBody(itemId: string): StorageMail | undefined {
    return this.#prepare<StorageMail>(findWithBodySql).get(itemId);
  }

  /** Unlike a long body itself, its length takes no time to read. */
  getBodyByteLength(itemId: string): number {
    const sql = `SELECT ifnull(octet_length(bodyHTML), 0) + ifnull(octet_length(bodyPlain), 0)
      FROM StorageMail WHERE itemId = ?`;
    return this.#prepare<number>(sql).pluck().get(itemId) ?? 0;
  }

  /**
   * A text that changes with what the search index knows of a mail. What is stored behind the bodies
   * counts by its length only: SQLite reads through a long body to get there.
   */
  getVersion(itemId: string): string | undefined {
    const lengths = ['bodyHTML', 'bodyPlain', 'attachList', 'bigAttachList', 'extendHeaders']
      .concat('extData', 'confidentialityForSave')
      .map((column) => `octet_length(${column})`);
    const sql = `SELECT json_array("from", "to", cc, bcc, subject, summary, ${lengths})
      FROM StorageMail WHERE itemId = ?`;
    return this.#prepare<string>(sql).pluck().get(itemId);
  }

  /** A conversation's mails in all folders, newest first. */
  findBySessionId(sessionId: string, { includeBody = false } = {}): StorageMailHead[] {
    const columns = includeBody ? '*' : listColumns;
    const sql = `SELECT ${columns} FROM StorageMail WHERE sessionId = ? ${newestFirst}`;
    return this.#prepare<StorageMailHead>(sql).all(sessionId);
  }

  /** What tells the mails of a conversation apart, also after a move. */
  findIdentities(sessionId: string): Pick<StorageMail, 'itemId' | 'extData'>[] {
    const sql = 'SELECT itemId, extData FROM StorageMail WHERE sessionId = ?';
    return this.#prepare<Pick<StorageMail, 'itemId' | 'extData'>>(sql).all(sessionId);
  }

  queryMailWindow(where: MailWindowFilter, { offset, limit }: Pagination): StorageMailHead[] {
    const { source, values } = this.#windowSource(where);
    const sql = `SELECT ${listColumns} FROM ${source} ${newestFirst} LIMIT ? OFFSET ?`;
    return this.#prepare<StorageMailHead>(sql).all(...values, limit, offset);
  }

  /** The ids of a folder's conversations, ordered by their newest matching mail. */
  querySessionWindow(where: MailWindowFilter, { offset, limit }: Pagination): string[] {
    const { source, values } = this.#windowSource(where);
    // DISTINCT keeps first occurrences and stops early, where GROUP BY would sort the whole folder.
    const sql = `SELECT DISTINCT sessionId
      FROM (SELECT sessionId FROM ${source} ${newestFirst} LIMIT -1) LIMIT ? OFFSET ?`;
    return this.#prepare<string>(sql)
      .pluck()
      .all(...values, limit, offset);
  }

  /** The next mails of a folder, newest first, without reading their content. */
  scan(folderId: string, range: { before?: MailPosition; since: number; limit: number }) {
    const { date, itemId } = range.before ?? { date: Number.MAX_SAFE_INTEGER, itemId: '' };
    const sql = `SELECT date, itemId, bodyHTML IS NOT NULL OR bodyPlain IS NOT NULL AS hasBody
      FROM StorageMail WHERE folderId = ? AND (date, itemId) < (?, ?) AND date >= ?
      ${newestFirst} LIMIT ?`;
    const statement = this.#prepare<MailPosition & { hasBody: number }>(sql);
    return statement.all(folderId, date, itemId, range.since, range.limit);
  }

  /** The next mails of all folders, in the order in which they are stored. */
  scanAll(afterPosition: number, limit: number) {
    const sql = `SELECT rowid AS position, itemId, bodyHTML IS NOT NULL OR bodyPlain IS NOT NULL AS hasBody
      FROM StorageMail WHERE rowid > ? ORDER BY rowid LIMIT ?`;
    const statement = this.#prepare<{ position: number; itemId: string; hasBody: number }>(sql);
    return statement.all(afterPosition, limit);
  }

  /** How many pages of the file hold nothing and can be given back to the disk. */
  countFreePages(): number {
    const [mode, pages] = ['auto_vacuum', 'freelist_count'].map((name) =>
      Number(this.#connection.pragma(name, { simple: true })),
    );
    return mode === incrementalVacuum ? (pages ?? 0) : 0;
  }

  /** Moves what lies at the end of the file into free pages, and cuts them off. */
  freePages(count: number): void {
    this.#connection.exec(`PRAGMA incremental_vacuum(${count})`);
  }

  insert(row: StorageMail): void {
    this.#prepare(insertSql).run(storageMailColumnNames.map((column) => row[column]));
  }

  /** Writes only the given columns, and only to a mail that is still cached. */
  update(itemId: string, changes: Partial<StorageMail>): void {
    const columns = storageMailColumnNames.filter((column) => changes[column] !== undefined);
    const assignments = columns.map((column) => `"${column}" = ?`).join(', ');
    this.#prepare(`UPDATE StorageMail SET ${assignments} WHERE itemId = ?`).run(
      ...columns.map((column) => changes[column]),
      itemId,
    );
  }

  delete(itemId: string): void {
    this.#prepare('DELETE FROM StorageMail WHERE itemId = ?').run(itemId);
  }

  findRemoved(itemId: string): RemovedMail | undefined {
    return this.#prepare<RemovedMail>('SELECT * FROM RemovedMail WHERE itemId = ?').get(itemId);
  }

  /** Forgets the oldest beyond the limit. */
  saveRemoved({ itemId, sessionId, stableId }: RemovedMail): void {
    const sql = 'INSERT OR REPLACE INTO RemovedMail (itemId, sessionId, stableId) VALUES (?, ?, ?)';
    const { lastInsertRowid } = this.#prepare(sql).run(itemId, sessionId, stableId);
    const oldest = Number(lastInsertRowid) - removedMailLimit;
    this.#prepare('DELETE FROM RemovedMail WHERE rowid <= ?').run(oldest);
  }

  hasMoreMailThan(folderId: string, count: number): boolean {
    const sql = 'SELECT 1 FROM StorageMail WHERE folderId = ? LIMIT 1 OFFSET ?';
    return this.#prepare(sql).get(folderId, count) !== undefined;
  }

  /** Returns the number of deleted mails. */
  deleteOldest(folderId: string, limit: number): number {
    const sql = `DELETE FROM StorageMail WHERE rowid IN
      (SELECT rowid FROM StorageMail WHERE folderId = ? ORDER BY date, itemId LIMIT ?)`;
    return this.#prepare(sql).run(folderId, limit).changes;
  }

  getHistory(folderId: string): MailFolderHistory | undefined {
    const sql = 'SELECT * FROM MailFolderHistory WHERE folderId = ?';
    const row = this.#prepare<Omit<MailFolderHistory, 'hasMore'> & { hasMore: number }>(sql).get(
      folderId,
    );
    return row && { ...row, hasMore: row.hasMore === 1 };
  }

  saveHistory({ folderId, oldestItemId, hasMore, oldestDate }: MailFolderHistory): void {
    this.#prepare(
      'INSERT OR REPLACE INTO MailFolderHistory (folderId, oldestItemId, hasMore, oldestDate) VALUES (?, ?, ?, ?)',
    ).run(folderId, oldestItemId, Number(hasMore), oldestDate);
  }

  deleteHistory(folderId: string): void {
    this.#prepare('DELETE FROM MailFolderHistory WHERE folderId = ?').run(folderId);
  }

  /** Returns "" for a folder that needs a full synchronisation. */
  getSyncKey(folderId: string): string {
    const sql = 'SELECT syncKey FROM MailFolderSyncKey WHERE folderId = ?';
    return this.#prepare<string>(sql).pluck().get(folderId) ?? '';
  }

  saveSyncKey(folderId: string, syncKey: string): void {
    const sql = 'INSERT OR REPLACE INTO MailFolderSyncKey (folderId, syncKey) VALUES (?, ?)';
    this.#prepare(sql).run(folderId, syncKey);
  }

  deleteSyncKey(folderId: string): void {
    this.#prepare('DELETE FROM MailFolderSyncKey WHERE folderId = ?').run(folderId);
  }

  getCachedFolderIds(): string[] {
    return this.#prepare<string>('SELECT folderId FROM MailFolderSyncKey').pluck().all();
  }

  getUnsentReadMarks(limit: number): UnsentReadMark[] {
    return this.#prepare<UnsentReadMark>('SELECT * FROM UnsentReadMark LIMIT ?').all(limit);
  }

  saveUnsentReadMark({ itemId, read }: UnsentReadMark): void {
    const sql = 'INSERT OR REPLACE INTO UnsentReadMark (itemId, read) VALUES (?, ?)';
    this.#prepare(sql).run(itemId, read);
  }

  /** Keeps a mark that the user has changed since. */
  deleteUnsentReadMark({ itemId, read }: UnsentReadMark): void {
    this.#prepare('DELETE FROM UnsentReadMark WHERE itemId = ? AND read = ?').run(itemId, read);
  }

  findUnsentSessionMark(): UnsentSessionMark | undefined {
    return this.#prepare<UnsentSessionMark>('SELECT * FROM UnsentSessionMark LIMIT 1').get();
  }

  saveUnsentSessionMark({ sessionId, read, newestDate }: UnsentSessionMark): void {
    const columns = 'sessionId, read, newestDate';
    const sql = `INSERT OR REPLACE INTO UnsentSessionMark (${columns}) VALUES (?, ?, ?)`;
    this.#prepare(sql).run(sessionId, read, newestDate);
  }

  /** Keeps a mark that the user has changed since. */
  deleteUnsentSessionMark({ sessionId, read }: UnsentSessionMark): void {
    const sql = 'DELETE FROM UnsentSessionMark WHERE sessionId = ? AND read = ?';
    this.#prepare(sql).run(sessionId, read);
  }

  #windowSource({ folderId, read, flag, hasAttach }: MailWindowFilter) {
    // An old mail that was moved here may lie beyond the cursor. Listing it would hide the gap.
    const history = this.getHistory(folderId);
    const since = (history?.hasMore ? history.oldestDate : null) ?? Number.MIN_SAFE_INTEGER;
    const conditions = ['folderId = ?', 'date >= ?'];
    const values: (string | number)[] = [folderId, since];
    if (read !== undefined) conditions.push(`read = ${Number(read)}`);
    if (flag !== undefined) {
      conditions.push('flag = ?');
      values.push(flag);
    }
    let index = 'StorageMailByDate';
    if (hasAttach !== undefined) {
      conditions.push(hasAttach ? hasAttachCondition : noAttachCondition);
      index = hasAttach ? 'StorageMailWithAttach' : 'StorageMailWithoutAttach';
    }
    return { source: `StorageMail INDEXED BY ${index} WHERE ${conditions.join(' AND ')}`, values };
  }
}
