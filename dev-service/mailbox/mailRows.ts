/*
 * Stores a mail as a row of `mails` and a row of `bodies`, and turns a `mails` row back into a
 * mail. What lists filter, sort or search by gets a column of its own, and the remaining fields go
 * into `content` as JSON. The body is kept apart under the same id, so a mail from `toMail` comes
 * without it. The writer is prepared once per account and can then be called for any number of
 * mails.
 */
import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import type { Person } from 'corvane-spec';
import type { Mail, MailContent, NewMail } from './Mail.ts';
import { toMailId } from './mailId.ts';
import { summarise } from './summarise.ts';

/**
 * AUTOINCREMENT keeps SQLite from giving the id of a deleted mail to a new one, so an old mail id
 * can't come to point at another mail. A partial index such as `taggedMails` serves a query only
 * when the query's own conditions imply the index's, so the `tags <> ''` in `hasTag` has to stay
 * although `instr` alone would find the same mails.
 */
export const mailTables = `
  CREATE TABLE mails (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    folderId TEXT NOT NULL,
    sessionId TEXT NOT NULL,
    moves INTEGER NOT NULL,
    date INTEGER NOT NULL,
    isRead INTEGER NOT NULL,
    isReplied INTEGER NOT NULL DEFAULT 0,
    isForwarded INTEGER NOT NULL DEFAULT 0,
    tags TEXT NOT NULL,
    fromEmail TEXT NOT NULL,
    fromName TEXT NOT NULL,
    toNames TEXT NOT NULL,
    sender TEXT NOT NULL,
    recipients TEXT NOT NULL,
    subject TEXT NOT NULL,
    summary TEXT NOT NULL,
    hasAttachments INTEGER NOT NULL,
    size INTEGER NOT NULL,
    content TEXT NOT NULL
  );
  CREATE INDEX mailsOfFolder ON mails (account, folderId, date, id);
  CREATE INDEX mailsOfSession ON mails (account, sessionId, date);
  CREATE INDEX mailsByDate ON mails (account, date, id, folderId);
  CREATE INDEX mailsOfSender ON mails (account, folderId, fromEmail, date, id, fromName);
  CREATE INDEX mailsOfSubject ON mails (account, folderId, subject, date);
  CREATE INDEX mailsBySize ON mails (account, folderId, size);
  CREATE INDEX sessionsOfFolder ON mails (account, folderId, sessionId, date);
  CREATE INDEX mailFacets ON mails (account, fromName, fromEmail, folderId, hasAttachments, isRead);
  CREATE INDEX mailsWithAttachments ON mails (account, date) WHERE hasAttachments = 1;
  CREATE INDEX unreadMails ON mails (account, folderId, date) WHERE isRead = 0;
  CREATE INDEX taggedMails ON mails (account, date) WHERE tags <> '';
  CREATE TABLE bodies (
    mail INTEGER PRIMARY KEY,
    body TEXT NOT NULL
  );
`;

/**
 * The columns that `toMail` and `toMailId` read, so a query for mails has to select them all. The
 * flags are 0 or 1.
 */
export interface MailRow {
  id: number;
  folderId: string;
  sessionId: string;
  moves: number;
  date: number;
  isRead: number;
  isReplied: number;
  isForwarded: number;
  tags: string;
  summary: string;
  content: string;
}

/** Writes a mail, as a new one or in place of the one with the given id, and returns its id. */
export type WriteMail = (mail: NewMail, place?: { id: number; moves: number }) => number;

/** Prepares the writing of one account's mails: 200,000 of them must not parse their SQL again. */
export function prepareWriteMail(database: Database, account: number): WriteMail {
  // REPLACE deletes the row that has the same id and inserts a new one. The columns left out here,
  // `isReplied` and `isForwarded`, thus start at 0 again when a mail is written in place of
  // another.
  const writeRow = database.prepare(
    `INSERT OR REPLACE INTO mails (id, moves, account, folderId, sessionId, date, isRead, tags,
      fromEmail, fromName, toNames, sender, recipients, subject, summary, hasAttachments, size, content)
      VALUES (@id, @moves, @account, @folderId, @sessionId, @date, @isRead, @tags,
      @fromEmail, @fromName, @toNames,
      @sender, @recipients, @subject, @summary, @hasAttachments, @size, @content)`,
  );
  const writeBody = database.prepare('INSERT OR REPLACE INTO bodies VALUES (?, ?)');
  return (mail, place) => {
    // A null id makes SQLite assign the next one, while a given `place` keeps the mail's id. A
    // mail without a session gets a random one and so begins its own conversation. The size counts
    // bytes, not characters: the body “é” with one file of 100 bytes gives 102.
    const { lastInsertRowid } = writeRow.run({
      account,
      id: place?.id ?? null,
      moves: place?.moves ?? 0,
      folderId: mail.folderId,
      sessionId: mail.sessionId ?? randomUUID(),
      date: mail.date,
      isRead: Number(mail.isRead ?? false),
      tags: toTagText(mail.tagIds ?? []),
      fromEmail: mail.from.email.toLowerCase(),
      fromName: mail.from.name,
      toNames: toNamesByEmail(mail.to),
      sender: toPeopleText([mail.from]),
      recipients: toPeopleText([...mail.to, ...mail.cc, ...mail.bcc]),
      subject: mail.subject,
      summary: isEncrypted(mail) ? '' : summarise(mail.body, mail.isHtml),
      hasAttachments: Number(hasListedFiles(mail)),
      size: mail.attachments.reduce((sum, { size }) => sum + size, Buffer.byteLength(mail.body)),
      content: JSON.stringify(contentOf(mail)),
    });
    // For a replaced mail this is the id that was passed in, so its old body is overwritten too.
    writeBody.run(lastInsertRowid, mail.body);
    // The driver's type allows a bigint here, but mail ids are plain numbers elsewhere.
    return Number(lastInsertRowid);
  };
}

/** Reads a mail back from its row. */
export function toMail(row: MailRow): Mail {
  const { id, folderId, sessionId, date, summary } = row;
  // The columns come after `content` and win where both hold a key. Splitting ' a b ' at the
  // blanks leaves an empty string at either end, which the filter drops; an empty text gives no
  // tags.
  return {
    ...(JSON.parse(row.content) as MailContent),
    id,
    folderId,
    sessionId,
    date,
    summary,
    mailId: toMailId(row),
    isRead: row.isRead === 1,
    isReplied: row.isReplied === 1,
    isForwarded: row.isForwarded === 1,
    tagIds: row.tags.split(' ').filter(Boolean),
  };
}

/** Tags stand between blanks, so that a search finds whole ids only. */
export function toTagText(tagIds: string[]): string {
  // The tags b, a, b become ' a b ', the same text whatever their order. No tags give an empty
  // text rather than blanks, which keeps the mail out of the `taggedMails` index.
  const distinct = [...new Set(tagIds)].sort();
  return distinct.length === 0 ? '' : ` ${distinct.join(' ')} `;
}

/** Pictures in the body don't count. */
export const hasListedFiles = ({ attachments, bigAttachments }: MailContent): boolean =>
  bigAttachments !== undefined || attachments.some(({ contentId }) => contentId === undefined);

/** Whether only the recipients can read the body. */
const isEncrypted = ({ extData }: MailContent) =>
  extData?.['x-tervix-smime-body-crypto'] !== undefined;

/**
 * Picks the fields by name because the object passed in also carries the body, the folder and the
 * flags, which are stored elsewhere. A field that is added to `MailContent` must be added here as
 * well, or it is lost on writing.
 */
function contentOf(mail: MailContent): MailContent {
  const { from, sender, replyTo, to, cc, bcc, subject, messageId, isHtml, attachments } = mail;
  const { headers, extData, calendar, asksForReceipt, highPriority, separatedSend, deliveries } =
    mail;
  return {
    from,
    sender,
    replyTo,
    to,
    cc,
    bcc,
    subject,
    messageId,
    isHtml,
    attachments,
    headers,
    extData,
    calendar,
    asksForReceipt,
    highPriority,
    separatedSend,
    deliveries,
    bigAttachments: mail.bigAttachments,
    confidentiality: mail.confidentiality,
    confidentialCopy: mail.confidentialCopy,
  };
}

/**
 * Name and address stand side by side in one text, so one search of the column finds either.
 */
function toPeopleText(people: Person[]): string {
  return people.map(({ name, email }) => `${name} ${email}`).join(' ');
}

/** A JSON object of names by address. A mail without recipients is listed under the empty address. */
function toNamesByEmail(people: Person[]): string {
  // Addresses that differ only in case share a key, and the last name given for it stays.
  const entries = people.map(({ name, email }) => [email.toLowerCase(), name]);
  return JSON.stringify(Object.fromEntries(entries.length > 0 ? entries : [['', '']]));
}
