/*
 * Divides a list query between the full-text index and a check on the loaded mail. Keyword and
 * address terms become one match expression; folder, read state, tags, attachments and dates are
 * tested afterwards on the candidates that the index returned. A mail is a result only if it
 * passes both parts.
 */
import { NotEffectiveFolderIds, SystemFolderIds } from 'corvane-core-sdk/constants';
import type { CoreApiMail } from 'corvane-incremental-sync';
import { SearchKeywordFieldValue } from 'corvane-interface';
import { buildFtsKeywordExpression } from 'corvane-mail-fts-text';
import type { EncodedListQuery, MailAddressTerms } from 'corvane-request-routes';
import { getTagList, hasAttachments } from '../mailConversion/index.ts';
import { searchColumns } from '../storage/mailDb/index.ts';
import type { SearchColumn } from './SearchIndex.ts';

const { All, Subject, Body, Attachment } = SearchKeywordFieldValue;

const columnsOfField: [field: number, columns: SearchColumn[]][] = [
  [Subject, ['subject', 'sender']],
  [Body, ['body']],
  [Attachment, ['attachmentNames']],
];

/** The part of a query that the index resolves. Returns nothing if no mail can match. */
export function toMatchExpression(
  query: EncodedListQuery,
  { fromStrings = [], toStrings = [] }: MailAddressTerms = {},
): { expression?: string } | undefined {
  const { keyword, fromEmails = [], toEmails = [], chatEmails = [] } = query;
  // Terms in a group are alternatives, while the groups must match together: keyword x with
  // senders a and b gives the shape (x) AND (a OR b).
  const groups: [terms: readonly string[], columns: readonly SearchColumn[]][] = [
    [keyword ? [keyword] : [], getKeywordColumns(query.keywordFields || All)],
    [[...fromEmails, ...fromStrings], ['sender']],
    [[...toEmails, ...toStrings], ['recipients']],
    [chatEmails, ['sender', 'recipients']],
  ];
  const clauses: string[] = [];
  for (const [terms, columns] of groups.filter(([terms]) => terms.length > 0)) {
    const alternatives = [...new Set(terms)]
      .map((term) => buildFtsKeywordExpression(term, columns))
      .filter(({ hasWords }) => hasWords);
    // The group had terms, but none with a word to look up. Skipping its clause would widen the
    // search, so the whole query matches nothing.
    if (alternatives.length === 0) return undefined;
    clauses.push(`(${alternatives.map(({ expression }) => expression).join(' OR ')})`);
  }
  // Without any terms the joined string is empty and becomes undefined, which makes the index list
  // documents by range instead.
  return { expression: clauses.join(' AND ') || undefined };
}

function getKeywordColumns(fields: number): readonly SearchColumn[] {
  // The fields are bit flags: Subject and Attachment together give subject, sender and
  // attachmentNames. A mask without a known flag falls back to every column.
  const chosen = columnsOfField.flatMap(([field, columns]) => (fields & field ? columns : []));
  return fields === All || chosen.length === 0 ? searchColumns : chosen;
}

/** The rest of a query, tested on each candidate. */
export function matchesFilters(query: EncodedListQuery, mail: CoreApiMail): boolean {
  const { folderId, hasRead, hasAttachment, startTime = -Infinity, endTime = Infinity } = query;
  // Without a folder, hidden mail is left out. The start is inclusive and the end exclusive: for
  // 100 to 200, a mail dated 100 passes and one dated 200 does not.
  return (
    (folderId === undefined
      ? mail.folderId !== SystemFolderIds.hidden
      : mail.folderId === folderId) &&
    !(query.effectiveFolderOnly && NotEffectiveFolderIds.includes(mail.folderId)) &&
    [query.tagId, query.flagId].every((id) => id === undefined || getTagList(mail).includes(id)) &&
    (hasRead === undefined || mail.read === hasRead) &&
    (hasAttachment === undefined || hasAttachments(mail) === hasAttachment) &&
    mail.date >= startTime &&
    mail.date < endTime
  );
}
