import type { Database } from 'better-sqlite3';
import { SearchKeywordFieldValue } from 'corvane-interface';
import { allOf, condition } from './Condition.ts';
import { type MailQuery, matchesKeyword } from './mailQuery.ts';
import { PassageIndex } from './PassageIndex.ts';

const { Subject, Body, Attachment, All } = SearchKeywordFieldValue;

/** Up to this many mails are scanned as fast as an index is read. */
export const maxUnindexedMails = 5000;

type TextRow = [id: number, subject: string, people: string, fileNames: string, body: string];

const textsAfter = `
  SELECT id, subject, sender || char(10) || recipients,
    ifnull((SELECT group_concat(value ->> 'name', char(10)) FROM json_each(content, '$.attachments')
      WHERE hasAttachments = 1 AND value ->> 'contentId' IS NULL), ''),
    body
  FROM mails NOT INDEXED JOIN bodies ON mail = id WHERE id > ? AND account = ? ORDER BY id`;

/**
 * Finds what `matchesKeyword` finds, without reading every mail. It lives in memory and catches up
 * when a search needs it, so only the first search of a large mailbox pays for it.
 */
export class KeywordIndex {
  readonly #database: Database;
  readonly #account: number;
  readonly #subjects = new PassageIndex();
  readonly #people = new PassageIndex();
  readonly #fileNames = new PassageIndex();
  readonly #bodies = new PassageIndex();
  readonly #outdated = new Set<number>();
  #lastIndexedId = 0;

  constructor(database: Database, account: number) {
    this.#database = database;
    this.#account = account;
  }

  /** From now on the mail is scanned, because its text has changed. */
  invalidate(id: number): void {
    if (id <= this.#lastIndexedId) this.#outdated.add(id);
  }

  /** Replaces a query's keyword with the mails that hold it. Run the result before any write. */
  resolve(query: MailQuery): MailQuery {
    const { keyword, keywordFields, where, ...rest } = query;
    if (!keyword || !PassageIndex.canFind(keyword)) return query;
    const lastId = Number(this.#database.prepare('SELECT max(id) FROM mails').pluck().get());
    if (lastId - this.#lastIndexedId > maxUnindexedMails) this.#catchUp(lastId);
    if (this.#lastIndexedId === 0) return query;

    const fields = keywordFields || All;
    const hits = Buffer.alloc(Math.max(lastId, this.#lastIndexedId) + 1);
    if (fields & Subject) this.#subjects.mark(keyword, hits);
    if (fields === All) this.#people.mark(keyword, hits);
    if (fields & Attachment) this.#fileNames.mark(keyword, hits);
    if (fields & Body) this.#bodies.mark(keyword, hits);
    for (const id of this.#outdated) hits[id] = 0;
    for (const id of this.#scanUnindexed(keyword, fields)) hits[id] = 1;

    const isHit = condition("substr(?, mails.id + 1, 1) = x'01'", hits);
    return { ...rest, where: where ? allOf([isHit, where]) : isHit };
  }

  #catchUp(lastId: number): void {
    const rows = this.#database
      .prepare<[number, number], TextRow>(textsAfter)
      .raw()
      .iterate(this.#lastIndexedId, this.#account);
    for (const [id, subject, people, fileNames, body] of rows) {
      this.#subjects.add(id, subject);
      this.#people.add(id, people);
      this.#fileNames.add(id, fileNames);
      this.#bodies.add(id, body);
    }
    this.#lastIndexedId = lastId;
  }

  #scanUnindexed(keyword: string, fields: number): number[] {
    const { sql, values } = matchesKeyword(keyword, fields);
    const scan = (among: string, value: unknown) =>
      this.#database
        .prepare<unknown[], number>(`SELECT id FROM mails WHERE ${among} AND (${sql})`)
        .pluck()
        .all(value, ...values);
    return [
      ...scan('id > ?', this.#lastIndexedId),
      ...scan('id IN (SELECT value FROM json_each(?))', JSON.stringify([...this.#outdated])),
    ];
  }
}
