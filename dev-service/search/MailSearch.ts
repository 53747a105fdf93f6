/*
 * Runs SQL over the mails of one account and returns pages, totals or grouped counts. The public
 * methods turn a query into a condition through `#where`, then combine it with a row source: the
 * table itself, a subquery with a row per attachment, or one that leaves the latest mail of each
 * conversation. Paged lists meet in `#page`, where the same sort keys make both the ORDER BY and
 * the cursor, so the two cannot drift apart. Nothing is kept between calls but the database and
 * the account; a caller continues a list by passing back `nextCursor`.
 */
import type { Database } from 'better-sqlite3';
import { allOf, type Condition } from '../mailbox/Condition.ts';
import type { Mail, MailAttachment } from '../mailbox/Mail.ts';
import { type MailQuery, toCondition } from '../mailbox/mailQuery.ts';
import { type MailRow, toMail } from '../mailbox/mailRows.ts';
import { afterCursor, encodeCursor, orderBy, type SortKey } from './cursor.ts';

/**
 * `cursor` continues after the last row of an earlier page and `offset` skips further rows from
 * there. Without either, the list starts at its first row.
 */
export interface PageRequest {
  size: number;
  cursor?: string;
  offset?: number;
}

export interface Found<Item> {
  items: Item[];
  /** Absent on the last page. */
  nextCursor?: string;
}

/** A conversation, dated by its latest mail among those that match the query. */
export interface Session {
  sessionId: string;
  date: number;
}

/**
 * `label` is empty for fields that have no name beside their key, such as the subject.
 */
export interface TermCount {
  key: string;
  label: string;
  count: number;
}

export interface FacetCount {
  fromEmail: string;
  fromName: string;
  folderId: string;
  hasAttachments: number;
  isRead: number;
  count: number;
}

export type TermField = keyof typeof termColumns;
export type RowKind = keyof typeof sources;

/** One row per listed attachment, with the columns of its mail. */
const attachmentRows = `(SELECT mails.*, file.key AS fileIndex, file.value ->> 'name' AS fileName
  FROM mails, json_each(content, '$.attachments') AS file
  WHERE hasAttachments = 1 AND file.value ->> 'contentId' IS NULL) AS mails`;

/**
 * The subquery is also named `mails`, so conditions and columns written for the table fit both
 * sources.
 */
const sources = { mails: 'mails', attachments: attachmentRows };

/**
 * SQL fragments for `countByTerm`. One address can occur with several names, so `max` picks one
 * for the group. The join for `toEmail` makes a row per recipient: a mail to three people counts
 * in three groups, and the counts can add up to more than the number of mails.
 */
const termColumns = {
  subject: { key: 'subject', label: "''", join: '' },
  folderId: { key: 'folderId', label: "''", join: '' },
  fromEmail: { key: 'fromEmail', label: 'max(fromName)', join: '' },
  toEmail: { key: 'name.key', label: 'max(name.value)', join: ', json_each(toNames) AS name' },
};

/** Read-only queries over one mailbox: cursor paging, conversations, attachments and counts. */
export class MailSearch {
  readonly #database: Database;
  readonly #account: number;

  constructor(database: Database, account: number) {
    this.#database = database;
    this.#account = account;
  }

  mails(query: MailQuery, sort: SortKey[], page: PageRequest): Found<Mail> {
    // Mails that are equal in the sort columns need a fixed order, or a cursor between them could
    // skip or repeat some. `id` settles it, in the direction of the last key, or descending if
    // there is none.
    const keys = [...sort, { column: 'id', isDescending: sort.at(-1)?.isDescending ?? true }];
    const { items, nextCursor } = this.#page<MailRow>('mails', this.#where(query), keys, page);
    return { items: items.map(toMail), nextCursor };
  }

  /** Newest first. */
  attachments(query: MailQuery, page: PageRequest): Found<{ mail: Mail; file: MailAttachment }> {
    // The files of one mail share its date and id, so their index must complete the key.
    const keys = [...byDate(true), { column: 'fileIndex', isDescending: false }];
    type Row = MailRow & { fileIndex: number };
    const { items, nextCursor } = this.#page<Row>(attachmentRows, this.#where(query), keys, page);
    // A row without a matching file is dropped after the paging, so a page can hold fewer items
    // than `size` and still have a next cursor.
    const found = items.flatMap((row) => {
      const mail = toMail(row);
      const file = mail.attachments[row.fileIndex];
      return file ? [{ mail, file }] : [];
    });
    return { items: found, nextCursor };
  }

  /** The time window applies to a conversation's date, so each one lies in exactly one window. */
  sessions(query: MailQuery, page: PageRequest): Found<Session> {
    const { source, where } = this.#latestOfSessions(query);
    return this.#page<Session>(source, where, byDate(!query.isAscending), page);
  }

  countSessions(query: MailQuery): number {
    // Without a window each conversation with a matching mail counts once, whatever its date, so
    // the search for the latest mail can be spared.
    if (query.since === undefined && query.until === undefined) {
      return this.#total('count(DISTINCT sessionId)', 'mails', query);
    }
    const { source, where } = this.#latestOfSessions(query);
    const statement = this.#database.prepare(`SELECT count(*) FROM ${source} WHERE ${where.sql}`);
    return Number(statement.pluck().get(...where.values));
  }

  /**
   * `since` and `until` are taken out so that `member` also sees mails outside the window. Take
   * matching mails of 3 May and 9 May in one conversation and a window that ends on 5 May: the
   * first lies in the window, but the second is later, so the conversation is left out here and
   * appears in the window of 9 May.
   */
  #latestOfSessions({ since, until, ...query }: MailQuery) {
    const member = this.#where(query);
    // Walks the mails in date order and keeps the latest of each conversation; grouping a whole
    // folder first would cost as much for the first page as for the last.
    const isLatest = {
      sql: `NOT EXISTS (SELECT 1 FROM mails INDEXED BY mailsOfSession
        WHERE ${member.sql} AND sessionId = head.sessionId AND (date, id) > (head.date, head.id))`,
      values: member.values,
    };
    const inWindow = this.#where({ ...query, since, until });
    const source = `(SELECT id, date, sessionId FROM mails WHERE ${inWindow.sql}) AS head`;
    // The values follow the order of their placeholders in the final statement, where the source
    // stands before the condition.
    return {
      source,
      where: { sql: isLatest.sql, values: [...inWindow.values, ...isLatest.values] },
    };
  }

  count(kind: RowKind, query: MailQuery): number {
    return this.#total('count(*)', sources[kind], query);
  }

  countByTerm(kind: RowKind, query: MailQuery, field: TermField): TermCount[] {
    const { key, label, join } = termColumns[field];
    const { sql, values } = this.#where(query);
    return this.#database
      .prepare<unknown[], TermCount>(
        `SELECT ${key} AS key, ${label} AS label, count(*) AS count
          FROM ${sources[kind]}${join} WHERE ${sql} GROUP BY ${key}`,
      )
      .all(...values);
  }

  /** Counts every combination of filterable values in one pass over the index `mailFacets`. */
  countFacets(query: MailQuery): FacetCount[] {
    const { sql, values } = this.#where(query);
    return this.#database
      .prepare<unknown[], FacetCount>(
        `SELECT fromEmail, fromName, folderId, hasAttachments, isRead,
          count(*) AS count FROM mails WHERE ${sql}
          GROUP BY fromName, fromEmail, folderId, hasAttachments, isRead
          ORDER BY hasAttachments, isRead, fromEmail, folderId, fromName`,
      )
      .all(...values);
  }

  #where(query: MailQuery): Condition {
    return toCondition(this.#account, query);
  }

  #total(aggregate: string, source: string, query: MailQuery): number {
    const { sql, values } = this.#where(query);
    const statement = this.#database.prepare(`SELECT ${aggregate} FROM ${source} WHERE ${sql}`);
    return Number(statement.pluck().get(...values));
  }

  #page<Row extends object>(
    source: string,
    where: Condition,
    keys: SortKey[],
    { size, cursor = '', offset = 0 }: PageRequest,
  ): Found<Row> {
    // The cursor condition joins the query's own, so a page starts right after the cursor's row
    // without counting the rows before it.
    const { sql, values } = allOf([where, afterCursor(keys, cursor)]);
    const rows = this.#database
      .prepare<unknown[], Row & Record<string, unknown>>(
        `SELECT * FROM ${source} WHERE ${sql} ${orderBy(keys)} LIMIT ? OFFSET ?`,
      )
      .all(...values, size + 1, offset);
    // One row more than asked for is read to learn whether a next page exists. With a size of 20,
    // a 21st row means yes; it is cut off, and the cursor is made from the 20th.
    const last = rows.length > size ? rows[size - 1] : undefined;
    return { items: rows.slice(0, size), nextCursor: last && encodeCursor(keys, last) };
  }
}

/**
 * `id` gives mails of the same date a fixed order.
 */
function byDate(isDescending: boolean): SortKey[] {
  return ['date', 'id'].map((column) => ({ column, isDescending }));
}
