import { searchTokenizer } from './searchTokenizer.ts';

/** The id of a folder is its node id in the PST file. */
export interface PstFolderRow {
  id: string;
  parentId: string | null;
  name: string;
  total: number;
  unread: number;
}

/** People and attachments are JSON lists; times are ISO 8601 in UTC, which sorts as text. */
export interface PstMailRow {
  id: number;
  /** Random, so that nobody who hasn't seen a mail can refer to its attachments. */
  mailId: string;
  folderId: string;
  internetMessageId: string | null;
  subject: string | null;
  fromEmail: string | null;
  fromName: string | null;
  senderEmail: string | null;
  senderName: string | null;
  priority: number;
  isRead: 0 | 1;
  hasAttachments: 0 | 1;
  sentDateTime: string | null;
  /** Empty for a mail without any date: pages are cut by comparing it. */
  receivedDateTime: string;
  messageSize: number;
  summary: string;
  conversationId: string | null;
  conversationTopic: string | null;
  conversationIndex: string | null;
  toRecipients: string | null;
  ccRecipients: string | null;
  bccRecipients: string | null;
  replyTo: string | null;
  attachments: string | null;
  resources: string | null;
  bodyPlain: string | null;
  bodyHtml: string | null;
}

export type PstAttachmentType = 'inline' | 'attachment';

export interface PstAttachmentRow {
  mailId: string;
  /** An inline image's content id; for any other attachment, its position in the mail. */
  contentId: string;
  sequence: number;
  hash: string;
  type: PstAttachmentType;
}

export interface PstAttachmentDataRow {
  /** SHA-256, in hexadecimal. */
  hash: string;
  content: Buffer;
}

/** An element of a mail's `attachments` or `resources`. */
export type StoredPstAttachment = {
  contentId: string;
  sequence: number;
  fileName: string;
  size: number;
  mimeType: string;
} & ({ kind: 'binary' } | { kind: 'webReference'; url: string });

export function parseStoredList<T>(json: string | null): T[] {
  return json === null ? [] : JSON.parse(json);
}

export const pstSearchColumns = [
  'subject',
  'body',
  'sender',
  'to',
  'cc',
  'bcc',
  'attachments',
] as const;

/** `rowid` is the mail's `id`. */
export type PstSearchRow = { rowid: number } & Record<
  (typeof pstSearchColumns)[number],
  string | null
>;

/** Bodies come last: SQLite reads a row only as far as needed, and a list needs none of them. */
export const pstMailColumns = {
  mailId: 'TEXT NOT NULL UNIQUE',
  folderId: 'TEXT NOT NULL',
  internetMessageId: 'TEXT',
  subject: 'TEXT',
  fromEmail: 'TEXT',
  fromName: 'TEXT',
  senderEmail: 'TEXT',
  senderName: 'TEXT',
  priority: 'INTEGER NOT NULL',
  isRead: 'INTEGER NOT NULL',
  hasAttachments: 'INTEGER NOT NULL',
  sentDateTime: 'TEXT',
  receivedDateTime: 'TEXT NOT NULL',
  messageSize: 'INTEGER NOT NULL',
  summary: 'TEXT NOT NULL',
  conversationId: 'TEXT',
  conversationTopic: 'TEXT',
  conversationIndex: 'TEXT',
  toRecipients: 'TEXT',
  ccRecipients: 'TEXT',
  bccRecipients: 'TEXT',
  replyTo: 'TEXT',
  attachments: 'TEXT',
  resources: 'TEXT',
  bodyPlain: 'TEXT',
  bodyHtml: 'TEXT',
} satisfies Record<Exclude<keyof PstMailRow, 'id'>, string>;

export const pstMailboxSchema = `
  PRAGMA page_size = 8192;
  CREATE TABLE IF NOT EXISTS Folder (
    id TEXT PRIMARY KEY NOT NULL, parentId TEXT, name TEXT NOT NULL,
    total INTEGER NOT NULL DEFAULT 0, unread INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS Mail (
    id INTEGER PRIMARY KEY,
    ${Object.entries(pstMailColumns).map((column) => column.join(' '))}
  );
  CREATE INDEX IF NOT EXISTS IDX_MAIL_FOLDER_DATE
    ON Mail (folderId, receivedDateTime, id, isRead, hasAttachments);
  CREATE INDEX IF NOT EXISTS IDX_MAIL_DATE ON Mail (receivedDateTime, id, isRead, hasAttachments);
  CREATE TABLE IF NOT EXISTS Attachment (
    id INTEGER PRIMARY KEY, mailId TEXT NOT NULL, contentId TEXT,
    sequence INTEGER NOT NULL, hash TEXT NOT NULL, type TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS IDX_ATTACHMENT_EMAIL_CONTENT ON Attachment (mailId, contentId);
  CREATE VIRTUAL TABLE IF NOT EXISTS mail_fts USING fts5(
    ${pstSearchColumns.map((column) => `"${column}"`)},
    content = '', tokenize = "${searchTokenizer}"
  );
`;

export const pstAttachmentsSchema = `
  PRAGMA page_size = 32768;
  CREATE TABLE IF NOT EXISTS AttachmentData (hash TEXT PRIMARY KEY NOT NULL, content BLOB NOT NULL);
`;
