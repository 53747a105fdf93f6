import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import { ChangeAction, type ChangeLog } from './ChangeLog.ts';
import { SystemFolder } from './folders.ts';
import type { Mail, MailContent, NewMail } from './Mail.ts';
import { parseMailId, toMailId } from './mailId.ts';
import { type MailQuery, toCondition } from './mailQuery.ts';
import { summarise } from './summarise.ts';

export const mailTables = `
  CREATE TABLE mails (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    folderId TEXT NOT NULL,
    sessionId TEXT NOT NULL,
    moves INTEGER NOT NULL DEFAULT 0,
    date INTEGER NOT NULL,
    isRead INTEGER NOT NULL,
    isReplied INTEGER NOT NULL DEFAULT 0,
    isForwarded INTEGER NOT NULL DEFAULT 0,
    tags TEXT NOT NULL,
    sender TEXT NOT NULL,
    recipients TEXT NOT NULL,
    subject TEXT NOT NULL,
    summary TEXT NOT NULL,
    hasAttachments INTEGER NOT NULL,
    size INTEGER NOT NULL,
    content TEXT NOT NULL
  );
  CREATE INDEX mailsOfFolder ON mails (account, folderId, date, id);
  CREATE INDEX mailsOfSession ON mails (account, sessionId);
  CREATE INDEX unreadMails ON mails (account, folderId) WHERE isRead = 0;
  CREATE INDEX taggedMails ON mails (account, date) WHERE tags <> '';
  CREATE TABLE bodies (
    mail INTEGER PRIMARY KEY,
    body TEXT NOT NULL
  );
`;

interface MailRow {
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

/** The changes of a mail that leave it in its folder. */
export interface MailMarks {
  isRead?: boolean;
  isReplied?: boolean;
  isForwarded?: boolean;
  addTagIds?: string[];
  removeTagIds?: string[];
}

export interface Page {
  offset: number;
  length: number;
}

/** A conversation with the time of its latest mail. */
export interface Session {
  sessionId: string;
  latest: number;
}

const newPlace = { id: null, moves: 0 };
const newestFirst = 'ORDER BY date DESC, id DESC';

/** The mails of one mailbox. */
export class MailStore {
  private readonly database: Database;
  private readonly account: number;
  private readonly log: ChangeLog;

  constructor(database: Database, account: number, log: ChangeLog) {
    this.database = database;
    this.account = account;
    this.log = log;
  }

  /** Puts a mail into its folder. */
  add(mail: NewMail): Mail {
    return this.noteById(this.insert(mail), ChangeAction.Add);
  }

  /** Writes a mail anew, as a saved draft is; it keeps its lasting id and gets a new mail id. */
  replace(old: Mail, mail: NewMail): Mail {
    const moves = (parseMailId(old.mailId)?.moves ?? 0) + 1;
    this.insert({ sessionId: old.sessionId, ...mail }, { id: old.id, moves });
    this.note(old, ChangeAction.Delete);
    return this.noteById(old.id, ChangeAction.Add);
  }

  /** Puts many mails into their folders at once, without telling anybody. */
  fill(mails: Iterable<NewMail>): void {
    this.database.transaction(() => {
      for (const mail of mails) this.insert(mail);
    })();
  }

  /** The mail of an id, unless it has moved on since. */
  find(mailId: string): Mail | undefined {
    const place = parseMailId(mailId);
    const mail = place && this.byId(place.id);
    return mail?.mailId === mailId ? mail : undefined;
  }

  /** The mail of the id that stays, wherever it is. */
  byId(id: number): Mail | undefined {
    const row = this.database
      .prepare<unknown[], MailRow>('SELECT * FROM mails WHERE id = ? AND account = ?')
      .get(id, this.account);
    return row && toMail(row);
  }

  /** A mail's body, as HTML or as plain text. */
  bodyOf(mail: Mail): string {
    return this.database
      .prepare<[number], string>('SELECT body FROM bodies WHERE mail = ?')
      .pluck()
      .get(mail.id) as string;
  }

  /** One page of the mails that a query names. */
  list(query: MailQuery, { offset, length }: Page): Mail[] {
    const { sql, values } = toCondition(this.account, query);
    const order = query.isAscending ? 'ORDER BY date, id' : newestFirst;
    return this.database
      .prepare<unknown[], MailRow>(`SELECT * FROM mails WHERE ${sql} ${order} LIMIT ? OFFSET ?`)
      .all(...values, length, offset)
      .map(toMail);
  }

  /** How many mails a query names. */
  count(query: MailQuery): number {
    const { sql, values } = toCondition(this.account, query);
    return Number(
      this.database
        .prepare(`SELECT count(*) FROM mails WHERE ${sql}`)
        .pluck()
        .get(...values),
    );
  }

  /**
   * One page of the conversations that hold a mail of the query, by their latest such mail;
   * `after` leaves out those that come before or at a time in the list's order.
   */
  listSessions(query: MailQuery, { offset, length, after }: Page & { after?: number }): Session[] {
    const { sql, values } = toCondition(this.account, query);
    const [order, beyond, start] = query.isAscending ? ['ASC', '>', 0] : ['DESC', '<', Infinity];
    return this.database
      .prepare<unknown[], Session>(
        `SELECT sessionId, max(date) AS latest FROM mails WHERE ${sql}
          GROUP BY sessionId HAVING max(date) ${beyond} ?
          ORDER BY latest ${order}, sessionId LIMIT ? OFFSET ?`,
      )
      .all(...values, after ?? start, length, offset);
  }

  /** How much the mailbox holds, in bytes. */
  totalSize(): number {
    return Number(
      this.database
        .prepare('SELECT ifnull(sum(size), 0) FROM mails WHERE account = ?')
        .pluck()
        .get(this.account),
    );
  }

  /** How many conversations hold a mail of the query. */
  countSessions(query: MailQuery): number {
    const { sql, values } = toCondition(this.account, query);
    return Number(
      this.database
        .prepare(`SELECT count(DISTINCT sessionId) FROM mails WHERE ${sql}`)
        .pluck()
        .get(...values),
    );
  }

  /** The mails of a conversation in all folders, newest first. */
  ofSession(sessionId: string): Mail[] {
    return this.database
      .prepare<unknown[], MailRow>(
        `SELECT * FROM mails WHERE account = ? AND sessionId = ? AND folderId <> ? ${newestFirst}`,
      )
      .all(this.account, sessionId, SystemFolder.Hidden)
      .map(toMail);
  }

  /** Moves mails to a folder; each gets a new mail id there. */
  move(mails: Mail[], folderId: string): void {
    const update = this.database.prepare(
      'UPDATE mails SET folderId = ?, moves = moves + 1 WHERE id = ?',
    );
    this.database.transaction(() => {
      for (const mail of mails) {
        if (mail.folderId === folderId) continue;
        update.run(folderId, mail.id);
        this.note(mail, ChangeAction.Delete);
        this.noteById(mail.id, ChangeAction.Add);
      }
    })();
  }

  /** Removes mails for good. */
  remove(mails: Mail[]): void {
    this.database.transaction(() => {
      for (const mail of mails) {
        this.database.prepare('DELETE FROM mails WHERE id = ?').run(mail.id);
        this.database.prepare('DELETE FROM bodies WHERE mail = ?').run(mail.id);
        this.note(mail, ChangeAction.Delete);
      }
    })();
  }

  /** Changes the read state, the answer marks and the tags of mails. */
  mark(mails: Mail[], marks: MailMarks): void {
    const update = this.database.prepare(
      'UPDATE mails SET isRead = ?, isReplied = ?, isForwarded = ?, tags = ? WHERE id = ?',
    );
    this.database.transaction(() => {
      for (const mail of mails) {
        const { isRead, isReplied, isForwarded, tagIds } = { ...mail, ...marks };
        const kept = tagIds.filter((id) => !marks.removeTagIds?.includes(id));
        const tags = toTagText([...kept, ...(marks.addTagIds ?? [])]);
        update.run(Number(isRead), Number(isReplied), Number(isForwarded), tags, mail.id);
        this.note(mail, ChangeAction.Modify);
      }
    })();
  }

  /** Changes what a mail carries, apart from its body. */
  changeContent(mail: Mail, changes: Partial<MailContent>): void {
    this.database
      .prepare('UPDATE mails SET content = json_patch(content, ?) WHERE id = ?')
      .run(JSON.stringify(changes), mail.id);
    this.note(mail, ChangeAction.Modify);
  }

  private insert(mail: NewMail, place: { id: number | null; moves: number } = newPlace): number {
    const { folderId, body, date, sessionId = randomUUID(), isRead = false, tagIds = [] } = mail;
    const { from, sender, replyTo, to, cc, bcc, subject, messageId, isHtml, attachments } = mail;
    const { headers, calendar, asksForReceipt, highPriority, separatedSend, deliveries } = mail;
    const content: MailContent = {
      ...{ from, sender, replyTo, to, cc, bcc, subject, messageId, isHtml, attachments },
      ...{ headers, calendar, asksForReceipt, highPriority, separatedSend, deliveries },
    };
    const { lastInsertRowid: id } = this.database
      .prepare(
        `INSERT OR REPLACE INTO mails (id, moves, account, folderId, sessionId, date, isRead, tags,
          sender, recipients, subject, summary, hasAttachments, size, content)
          VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(
        ...[
          place.id,
          place.moves,
          this.account,
          folderId,
          sessionId,
          date,
          Number(isRead),
          toTagText(tagIds),
        ],
        ...[toPeopleText([from]), toPeopleText([...to, ...cc, ...bcc]), subject],
        ...[summarise(body, isHtml), Number(attachments.some((file) => !file.contentId))],
        ...[toSize(mail), JSON.stringify(content)],
      );
    this.database.prepare('INSERT OR REPLACE INTO bodies VALUES (?, ?)').run(id, body);
    return Number(id);
  }

  private noteById(id: number, action: ChangeAction): Mail {
    const mail = this.byId(id);
    if (!mail) throw new Error(`There is no mail ${id}.`);
    this.note(mail, action);
    return mail;
  }

  private note({ mailId, folderId }: Mail, action: ChangeAction): void {
    if (folderId === SystemFolder.Hidden) return;
    this.log.add({ kind: 'mail', action, objectId: mailId, folderId });
  }
}

function toMail(row: MailRow): Mail {
  const { id, folderId, sessionId, date, summary } = row;
  return {
    ...(JSON.parse(row.content) as MailContent),
    ...{ id, folderId, sessionId, date, summary },
    mailId: toMailId(row),
    isRead: row.isRead === 1,
    isReplied: row.isReplied === 1,
    isForwarded: row.isForwarded === 1,
    tagIds: row.tags.split(' ').filter(Boolean),
  };
}

function toSize({ body, attachments }: NewMail): number {
  return attachments.reduce((sum, { size }) => sum + size, Buffer.byteLength(body));
}

/** Tags stand between blanks, so that a search finds whole ids only. */
function toTagText(tagIds: string[]): string {
  const distinct = [...new Set(tagIds)].sort();
  return distinct.length === 0 ? '' : ` ${distinct.join(' ')} `;
}

function toPeopleText(people: { name: string; email: string }[]): string {
  return people.map(({ name, email }) => `${name} ${email}`).join(' ');
}
