/*
 * Reads one page of mails in date order. Each filter that is set adds a condition with its bound
 * values, and the next page starts from the last row of the previous one instead of an offset, so
 * late pages cost no more than early ones. Searches run on the query threads, other queries
 * directly on the connection.
 */
import type { Database } from 'better-sqlite3';
import type { QueryThreads } from '../../storage/database/createQueryThreads.ts';
import type { PstMailRow } from '../../storage/schema/pstMailboxSchema.ts';

const listColumns = [
  'id',
  'mailId',
  'folderId',
  'subject',
  'fromName',
  'fromEmail',
  'isRead',
  'hasAttachments',
  'sentDateTime',
  'receivedDateTime',
  'summary',
] as const;

export type MailListRow = Pick<PstMailRow, (typeof listColumns)[number]>;

export interface MailPageQuery {
  folderId?: string;
  isRead?: boolean;
  hasAttachments?: boolean;
  /** Milliseconds; both ends are included. */
  dateRange?: { start: number; end: number };
  /** An FTS5 expression. */
  match?: string;
  /**
   * The last row of the previous page, which is itself left out.
   */
  after?: Pick<PstMailRow, 'id' | 'receivedDateTime'>;
  isAscending: boolean;
  limit: number;
}

/**
 * The values stand in the order of the question marks in the SQL.
 */
type Condition = [sql: string, ...values: (string | number)[]];

function getDateRangeCondition({ start, end }: { start: number; end: number }): Condition {
  // ISO strings in UTC sort as text in the order of time, which `BETWEEN` relies on. An invalid
  // time throws a RangeError.
  const bounds = [start, end].map((time) => new Date(time).toISOString());
  return ['receivedDateTime BETWEEN ? AND ?', ...bounds];
}

/** Walks a date index in order and stops at the limit, so no query ever sorts a whole mailbox. */
export async function findMailPage(
  connection: Database,
  threads: QueryThreads,
  query: MailPageQuery,
): Promise<MailListRow[]> {
  const { folderId, isRead, hasAttachments, dateRange, match, after, isAscending, limit } = query;
  // Keeps the `WHERE` clause valid when no filter is set.
  const conditions: Condition[] = [['1']];
  if (folderId !== undefined) conditions.push(['folderId = ?', folderId]);
  // better-sqlite3 can't bind booleans, so false becomes 0.
  if (isRead !== undefined) conditions.push(['isRead = ?', Number(isRead)]);
  if (hasAttachments !== undefined) conditions.push(['hasAttachments = ?', Number(hasAttachments)]);
  if (dateRange) conditions.push(getDateRangeCondition(dateRange));
  if (after) {
    // The id decides between equal dates: ascending after id 100, a mail of the same instant with
    // id 101 follows, and 100 isn't repeated.
    const comparison = `(receivedDateTime, id) ${isAscending ? '>' : '<'} (?, ?)`;
    conditions.push([comparison, after.receivedDateTime, after.id]);
  }
  // The plus keeps SQLite from loading the row of every match in order to sort it.
  if (match) conditions.push(['+id IN (SELECT rowid FROM mail_fts WHERE mail_fts MATCH ?)', match]);

  const direction = isAscending ? 'ASC' : 'DESC';
  // With `INDEXED BY` SQLite reports an error if it can't use the index, rather than quietly
  // choosing a slower plan.
  const sql = `SELECT ${listColumns} FROM Mail
    INDEXED BY ${folderId === undefined ? 'IDX_MAIL_DATE' : 'IDX_MAIL_FOLDER_DATE'}
    WHERE ${conditions.map(([condition]) => condition).join(' AND ')}
    ORDER BY receivedDateTime ${direction}, id ${direction} LIMIT ?`;
  // The limit goes last because its question mark ends the statement.
  const values = [...conditions.flatMap(([, ...bound]) => bound), limit];
  return match
    ? threads.all<MailListRow>(sql, values)
    : connection.prepare<unknown[], MailListRow>(sql).all(...values);
}
