import type { Database } from 'better-sqlite3';
import { ChangeAction, type ChangeLog } from './ChangeLog.ts';
import { SystemFolder } from './folders.ts';
import { KeywordIndex } from './KeywordIndex.ts';
import type { Mail, MailAttachment, MailContent, NewMail } from './Mail.ts';
import { parseMailId } from './mailId.ts';
import { type MailQuery, toCondition } from './mailQuery.ts';
import {
  hasListedFiles,
  type MailRow,
  prepareWriteMail,
  toMail,
  toTagText,
  type WriteMail,
} from './mailRows.ts';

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

const wholeList: Page = { offset: 0, length: -1 };
const newestFirst = 'ORDER BY date DESC, id DESC';

/** The mails of one mailbox. */
export class MailStore {
  readonly keywords: KeywordIndex;
  readonly #database: Database;
  readonly #account: number;
  readonly #log: ChangeLog;
  readonly #write: WriteMail;

  constructor(database: Database, account: number, log: ChangeLog) {
    this.#database = database;
    this.#account = account;
    this.#log = log;
    this.keywords = new KeywordIndex(database, account);
    this.#write = prepareWriteMail(database, account);
  }

  /** Puts a mail into its folder. */
  add(mail: NewMail): Mail {
    return this.#noteById(this.#write(mail), ChangeAction.Add);
  }

  /** Writes a mail again, as a saved draft is; it keeps its lasting id and gets a new mail id. */
  replace(old: Mail, mail: NewMail): Mail {
    const moves = (parseMailId(old.mailId)?.moves ?? 0) + 1;
    const { sessionId = old.sessionId, tagIds = old.tagIds } = mail;
    this.#write({ ...mail, sessionId, tagIds }, { id: old.id, moves });
    this.keywords.invalidate(old.id);
    this.#note(old, ChangeAction.Delete);
    return this.#noteById(old.id, ChangeAction.Add);
  }

  /** Puts many mails into their folders at once, without telling anybody. */
  fill(mails: Iterable<NewMail>): void {
    this.#database.transaction(() => {
      for (const mail of mails) this.#write(mail);
    })();
  }

  /** The mail of an id, unless it has moved on since. */
  find(mailId: string): Mail | undefined {
    const place = parseMailId(mailId);
    const mail = place && this.byId(place.id);
    return mail?.mailId === mailId ? mail : undefined;
  }

  /** Like `find`, but a draft also matches the ids that it had before later saves. */
  findLatest(mailId: string): Mail | undefined {
    const place = parseMailId(mailId);
    const mail = place && this.byId(place.id);
    return mail?.mailId === mailId || mail?.folderId === SystemFolder.Drafts ? mail : undefined;
  }

  /** Like `find`, but also matches the ids that a mail had in other folders. */
  findMoved(mailId: string): Mail | undefined {
    const place = parseMailId(mailId);
    return place && this.byId(place.id);
  }

  /** The mail of the id that stays, wherever it is. */
  byId(id: number): Mail | undefined {
    const row = this.#database
      .prepare<unknown[], MailRow>('SELECT * FROM mails WHERE id = ? AND account = ?')
      .get(id, this.#account);
    return row && toMail(row);
  }

  /** A mail's body, as HTML or as plain text. */
  bodyOf(mail: Mail): string {
    return this.#database
      .prepare<[number], string>('SELECT body FROM bodies WHERE mail = ?')
      .pluck()
      .get(mail.id) as string;
  }

  /** The mails that a query names, or one page of them. */
  list(query: MailQuery, { offset, length }: Page = wholeList): Mail[] {
    const { sql, values } = toCondition(this.#account, query);
    const order = query.isAscending ? 'ORDER BY date, id' : newestFirst;
    return this.#database
      .prepare<unknown[], MailRow>(`SELECT * FROM mails WHERE ${sql} ${order} LIMIT ? OFFSET ?`)
      .all(...values, length, offset)
      .map(toMail);
  }

  /** How many mails a query names. */
  count(query: MailQuery): number {
    const { sql, values } = toCondition(this.#account, query);
    return Number(
      this.#database
        .prepare(`SELECT count(*) FROM mails WHERE ${sql}`)
        .pluck()
        .get(...values),
    );
  }

  /** How much the mailbox holds, in bytes. */
  totalSize(): number {
    return Number(
      this.#database
        .prepare('SELECT ifnull(sum(size), 0) FROM mails WHERE account = ?')
        .pluck()
        .get(this.#account),
    );
  }

  /** The mails of a conversation in all folders, newest first. */
  ofSession(sessionId: string): Mail[] {
    return this.#database
      .prepare<unknown[], MailRow>(
        `SELECT * FROM mails WHERE account = ? AND sessionId = ? AND folderId <> ? ${newestFirst}`,
      )
      .all(this.#account, sessionId, SystemFolder.Hidden)
      .map(toMail);
  }

  /** Moves mails to a folder; each gets a new mail id there. */
  move(mails: Mail[], folderId: string): void {
    const update = this.#database.prepare(
      'UPDATE mails SET folderId = ?, moves = moves + 1 WHERE id = ?',
    );
    this.#database.transaction(() => {
      for (const mail of mails) {
        if (mail.folderId === folderId) continue;
        update.run(folderId, mail.id);
        this.#note(mail, ChangeAction.Delete);
        this.#noteById(mail.id, ChangeAction.Add);
      }
    })();
  }

  /** Removes mails for good. */
  remove(mails: Mail[]): void {
    const removeRow = this.#database.prepare('DELETE FROM mails WHERE id = ?');
    const removeBody = this.#database.prepare('DELETE FROM bodies WHERE mail = ?');
    this.#database.transaction(() => {
      for (const mail of mails) {
        removeRow.run(mail.id);
        removeBody.run(mail.id);
        this.#note(mail, ChangeAction.Delete);
      }
    })();
  }

  /** Changes the read state, the response marks and the tags of mails. */
  mark(mails: Mail[], marks: MailMarks): void {
    const update = this.#database.prepare(
      'UPDATE mails SET isRead = ?, isReplied = ?, isForwarded = ?, tags = ? WHERE id = ?',
    );
    this.#database.transaction(() => {
      for (const mail of mails) {
        const { isRead, isReplied, isForwarded, tagIds } = { ...mail, ...marks };
        const kept = tagIds.filter((id) => !marks.removeTagIds?.includes(id));
        const tags = toTagText([...kept, ...(marks.addTagIds ?? [])]);
        update.run(Number(isRead), Number(isReplied), Number(isForwarded), tags, mail.id);
        this.#note(mail, ChangeAction.Modify);
      }
    })();
  }

  /** Changes what a mail carries, apart from its body. */
  changeContent(mail: Mail, changes: Partial<MailContent>): void {
    this.#database
      .prepare('UPDATE mails SET content = json_patch(content, ?) WHERE id = ?')
      .run(JSON.stringify(changes), mail.id);
    if (changes.attachments) this.#countAttachments(mail, changes.attachments);
    this.keywords.invalidate(mail.id);
    this.#note(mail, ChangeAction.Modify);
  }

  /** Lists show and filter by them without reading what the mail carries. */
  #countAttachments(mail: Mail, attachments: MailAttachment[]): void {
    const sizeOf = (files: MailAttachment[]) => files.reduce((sum, { size }) => sum + size, 0);
    const changed = { ...mail, attachments };
    this.#database
      .prepare('UPDATE mails SET hasAttachments = ?, size = size + ? WHERE id = ?')
      .run(
        Number(hasListedFiles(changed)),
        sizeOf(attachments) - sizeOf(mail.attachments),
        mail.id,
      );
  }

  #noteById(id: number, action: ChangeAction): Mail {
    const mail = this.byId(id);
    if (!mail) throw new Error(`There is no mail ${id}.`);
    this.#note(mail, action);
    return mail;
  }

  #note({ mailId, folderId }: Mail, action: ChangeAction): void {
    if (folderId === SystemFolder.Hidden) return;
    this.#log.add({ kind: 'mail', action, objectId: mailId, folderId });
  }
}
