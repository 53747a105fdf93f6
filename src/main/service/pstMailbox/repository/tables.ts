/*
 * Holds the SQL for the tables of an imported mailbox, grouped into one repository per table. Most
 * statements are prepared when a repository is created, so the schema must have been applied to
 * the connection by then. Row inserts take a list and run as one transaction, while attachment
 * contents are stored one at a time under their hash. Two reads may leave the calling thread: a
 * mail page with a search expression and a large attachment content.
 */
import type { Database } from 'better-sqlite3';
import type { QueryThreads } from '../../storage/database/createQueryThreads.ts';
import {
  type PstAttachmentDataRow,
  type PstAttachmentRow,
  type PstAttachmentType,
  type PstFolderRow,
  type PstMailRow,
  type PstSearchRow,
  pstMailColumns,
  pstSearchColumns,
} from '../../storage/schema/pstMailboxSchema.ts';
import { findMailPage, type MailPageQuery } from './findMailPage.ts';

export type NewPstMailRow = Omit<PstMailRow, 'id'>;

const indexedColumns = [
  'id',
  'subject',
  'fromName',
  'fromEmail',
  'toRecipients',
  'ccRecipients',
  'bccRecipients',
  'bodyHtml',
  'bodyPlain',
  'attachments',
] as const;

export type IndexedMailRow = Pick<PstMailRow, (typeof indexedColumns)[number]>;

/** Returns a function that inserts rows in one transaction. */
function prepareInsert<Row>(connection: Database, table: string, columns: readonly string[]) {
  // Names go into the SQL as they are, so they must come from code and not from data. Values are
  // bound by name, and a row that lacks one of the columns makes `run` throw.
  const insert = connection.prepare(
    `INSERT INTO ${table} (${columns.map((name) => `"${name}"`)})
     VALUES (${columns.map((name) => `@${name}`)})`,
  );
  // If one row fails, the transaction rolls back the whole list and the error reaches the caller.
  return connection.transaction((rows: readonly Row[]) => {
    for (const row of rows) insert.run(row);
  });
}

export type FolderRepo = ReturnType<typeof createFolderRepo>;

export function createFolderRepo(connection: Database) {
  const columns = ['id', 'parentId', 'name', 'total', 'unread'];
  return {
    insert: prepareInsert<PstFolderRow>(connection, 'Folder', columns),
    findAll: () => connection.prepare<[], PstFolderRow>('SELECT * FROM Folder').all(),
  };
}

export type MailRepo = ReturnType<typeof createMailRepo>;

export function createMailRepo(connection: Database, threads: QueryThreads) {
  const byMailId = connection.prepare<[string], PstMailRow>('SELECT * FROM Mail WHERE mailId = ?');
  // Walks the table by id: with 200 and 100 it returns up to 100 mails with the lowest ids above
  // 200, whatever gaps there are. The caller passes the last id it got to continue.
  const after = connection.prepare<[number, number], IndexedMailRow>(
    `SELECT ${indexedColumns} FROM Mail WHERE id > ? ORDER BY id LIMIT ?`,
  );
  return {
    insert: prepareInsert<NewPstMailRow>(connection, 'Mail', Object.keys(pstMailColumns)),
    findByMailId: (mailId: string) => byMailId.get(mailId),
    findForIndexing: (afterId: number, limit: number) => after.all(afterId, limit),
    findPage: (query: MailPageQuery) => findMailPage(connection, threads, query),
  };
}

export type AttachmentRepo = ReturnType<typeof createAttachmentRepo>;

export function createAttachmentRepo(connection: Database) {
  const columns = ['mailId', 'contentId', 'sequence', 'hash', 'type'];
  // If a mail repeats a content id within one type, the row with the lowest id wins. A row of
  // another type with the same content id is not returned.
  const find = connection.prepare<[string, string, string], PstAttachmentRow>(
    'SELECT * FROM Attachment WHERE mailId = ? AND contentId = ? AND type = ? ORDER BY id',
  );
  return {
    insert: prepareInsert<PstAttachmentRow>(connection, 'Attachment', columns),
    find: (mailId: string, contentId: string, type: PstAttachmentType) =>
      find.get(mailId, contentId, type),
  };
}

export type MailFTSRepo = ReturnType<typeof createMailFTSRepo>;

export function createMailFTSRepo(connection: Database) {
  // The rowid is written explicitly because `findMailPage` compares it with `Mail.id`; any other
  // value would make a search return the wrong mail.
  const columns = ['rowid', ...pstSearchColumns];
  return {
    insert: prepareInsert<PstSearchRow>(connection, 'mail_fts', columns),
    // `max` gives one row holding null for an empty index, which becomes undefined.
    findMaxId: () =>
      connection
        .prepare<[], { maxId: number | null }>('SELECT max(rowid) AS maxId FROM mail_fts')
        .get()?.maxId ?? undefined,
  };
}

/**
 * Exactly this many bytes still count as small.
 */
const LARGE_CONTENT_BYTE_LENGTH = 1_000_000;

export type AttachmentDataRepo = ReturnType<typeof createAttachmentDataRepo>;

export function createAttachmentDataRepo(connection: Database, threads: QueryThreads) {
  // A hash that is already stored keeps its content, so equal attachments can share one row.
  const insert = connection.prepare<PstAttachmentDataRow>(
    'INSERT OR IGNORE INTO AttachmentData (hash, content) VALUES (@hash, @content)',
  );
  const findSql = 'SELECT * FROM AttachmentData WHERE hash = ?';
  const find = connection.prepare<[string], PstAttachmentDataRow>(findSql);
  // Asks for the size alone, so that a large content needn't be loaded here just to decide where
  // to read it.
  const getByteLength = connection
    .prepare<[string], number>('SELECT octet_length(content) FROM AttachmentData WHERE hash = ?')
    .pluck();

  return {
    insertOrIgnore: (row: PstAttachmentDataRow) => void insert.run(row),
    /** Reads a large content on another thread, since every megabyte takes some milliseconds. */
    async find(hash: string): Promise<PstAttachmentDataRow | undefined> {
      // An unknown hash counts as 0 bytes and takes the direct read, which returns undefined.
      if ((getByteLength.get(hash) ?? 0) <= LARGE_CONTENT_BYTE_LENGTH) return find.get(hash);
      const [row] = await threads.all<{ content: Uint8Array<ArrayBuffer> }>(findSql, [hash]);
      // Wraps the memory of the array without a copy. This needs an array that spans its whole
      // buffer, as its offset and length are ignored.
      return row && { hash, content: Buffer.from(row.content.buffer) };
    },
  };
}
