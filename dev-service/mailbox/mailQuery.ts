import { SearchKeywordFieldValue } from 'corvane-interface';
import { notEffectiveFolders, SystemFolder } from './folders.ts';
import { parseMailId } from './mailId.ts';

const { Subject, Body, Attachment, All } = SearchKeywordFieldValue;

/** Which mails a list shows; what is absent does not narrow it. */
export interface MailQuery {
  folderId?: string;
  tagId?: string;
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
}

/** Turns a query into a condition over the table of mails, with its values in order. */
export function toCondition(account: number, query: MailQuery): { sql: string; values: unknown[] } {
  const terms: string[] = ['account = ?'];
  const values: unknown[] = [account];
  const add = (term: string, ...given: unknown[]) => {
    terms.push(term);
    values.push(...given);
  };

  if (query.folderId === undefined) add('folderId <> ?', SystemFolder.Hidden);
  else add('folderId = ?', query.folderId);
  if (query.tagId !== undefined) add("tags <> '' AND tags LIKE ?", `% ${query.tagId} %`);
  if (query.isRead !== undefined) add(`isRead = ${Number(query.isRead)}`);
  if (query.onlyEffectiveFolders) {
    add(`folderId NOT IN (${notEffectiveFolders.map(() => '?').join()})`, ...notEffectiveFolders);
  }
  if (query.hasAttachments !== undefined) add('hasAttachments = ?', Number(query.hasAttachments));
  if (query.since !== undefined) add('date >= ?', query.since);
  if (query.until !== undefined) add('date < ?', query.until);
  if (query.after !== undefined) {
    const { date, id } = parseMailId(query.after) ?? { date: 0, id: 0 };
    add(`(date, id) ${query.isAscending ? '>' : '<'} (?, ?)`, date, id);
  }
  if (query.from?.length) add(...anyOf('sender', query.from));
  if (query.to?.length) add(...anyOf('recipients', query.to));
  if (query.with?.length) add(...anyOf("(sender || ' ' || recipients)", query.with));
  if (query.keyword) add(...keywordTerm(query.keyword, query.keywordFields || All));
  return { sql: terms.join(' AND '), values };
}

function anyOf(column: string, texts: string[]): [string, ...string[]] {
  const terms = texts.map(() => `${column} LIKE ? ESCAPE '\\'`);
  return [`(${terms.join(' OR ')})`, ...texts.map(containing)];
}

function keywordTerm(keyword: string, fields: number): [string, ...string[]] {
  const terms: string[] = [];
  if (fields & Subject) {
    terms.push("subject LIKE ?1 ESCAPE '\\'", "sender LIKE ?1 ESCAPE '\\'");
  }
  if (fields & Body) {
    terms.push("(SELECT body FROM bodies WHERE mail = mails.id) LIKE ?1 ESCAPE '\\'");
  }
  if (fields & Attachment) {
    terms.push(`hasAttachments AND EXISTS (
      SELECT 1 FROM json_each(content, '$.attachments')
      WHERE value ->> 'name' LIKE ?1 ESCAPE '\\')`);
  }
  return [`(${terms.join(' OR ').replaceAll('?1', '?')})`, ...terms.map(() => containing(keyword))];
}

function containing(text: string): string {
  return `%${text.replace(/[\\%_]/g, '\\$&')}%`;
}
