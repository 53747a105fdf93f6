import { SearchKeywordFieldValue } from 'corvane-interface';
import { allOf, anyOf, type Condition, condition, contains } from './Condition.ts';
import { notEffectiveFolders, SystemFolder } from './folders.ts';
import { parseMailId } from './mailId.ts';

const { Subject, Body, Attachment, All } = SearchKeywordFieldValue;

/** Which mails a list shows; what is absent does not narrow it. */
export interface MailQuery {
  folderId?: string;
  tagId?: string;
  flagId?: string;
  isRead?: boolean;
  /** Leave out deleted mail, spam and drafts. */
  onlyEffectiveFolders?: boolean;
  keyword?: string;
  /** Sum of `SearchKeywordFieldValue`s; 0 or nothing means all. */
  keywordFields?: number;
  from?: string[];
  to?: string[];
  /** Correspondents, on whichever side. */
  with?: string[];
  hasAttachments?: boolean;
  /** From this time on, in milliseconds. */
  since?: number;
  /** Before this time, in milliseconds. */
  until?: number;
  /** Oldest first; the newest come first otherwise. */
  isAscending?: boolean;
  /** Only what follows this mail in the list's order; the mail itself may be gone. */
  after?: string;
  /** A further condition, such as a compiled search query. */
  where?: Condition;
}

/** Translates a query into a condition over the table of mails. */
export function toCondition(account: number, query: MailQuery): Condition {
  const terms = [condition('account = ?', account)];
  const add = (sql: string, ...values: unknown[]) => terms.push(condition(sql, ...values));
  const addAny = (column: string, texts: string[] = []) => {
    if (texts.length > 0) terms.push(anyOf(texts.map((text) => contains(column, text))));
  };

  if (query.folderId === undefined) add('folderId <> ?', SystemFolder.Hidden);
  else add('folderId = ?', query.folderId);
  if (query.flagId !== undefined) terms.push(hasTag(query.flagId));
  if (query.tagId !== undefined) terms.push(hasTag(query.tagId));
  if (query.isRead !== undefined) add(`isRead = ${Number(query.isRead)}`);
  if (query.onlyEffectiveFolders) {
    add(`folderId NOT IN (${notEffectiveFolders.map(() => '?').join()})`, ...notEffectiveFolders);
  }
  if (query.hasAttachments !== undefined) add(`hasAttachments = ${Number(query.hasAttachments)}`);
  if (query.since !== undefined) add('date >= ?', query.since);
  if (query.until !== undefined) add('date < ?', query.until);
  if (query.after !== undefined) {
    const { date, id } = parseMailId(query.after) ?? { date: 0, id: 0 };
    add(`(date, id) ${query.isAscending ? '>' : '<'} (?, ?)`, date, id);
  }
  addAny('sender', query.from);
  addAny('recipients', query.to);
  addAny("(sender || ' ' || recipients)", query.with);
  if (query.keyword) terms.push(matchesKeyword(query.keyword, query.keywordFields || All));
  if (query.where) terms.push(query.where);
  return allOf(terms);
}

export function hasTag(tagId: string): Condition {
  return condition("tags <> '' AND instr(tags, ?) > 0", ` ${tagId} `);
}

export function bodyContains(text: string): Condition {
  return contains('(SELECT body FROM bodies WHERE mail = mails.id)', text);
}

export function attachmentNameContains(text: string): Condition {
  const { sql, values } = contains("value ->> 'name'", text);
  return condition(
    `hasAttachments = 1 AND EXISTS (SELECT 1 FROM json_each(content, '$.attachments')
      WHERE value ->> 'contentId' IS NULL AND ${sql})`,
    ...values,
  );
}

/** A search of all fields also finds senders and recipients. */
export function matchesKeyword(keyword: string, fields: number): Condition {
  const terms: Condition[] = [];
  if (fields & Subject) terms.push(contains('subject', keyword));
  if (fields === All) terms.push(contains('sender', keyword), contains('recipients', keyword));
  if (fields & Attachment) terms.push(attachmentNameContains(keyword));
  if (fields & Body) terms.push(bodyContains(keyword));
  return anyOf(terms);
}
