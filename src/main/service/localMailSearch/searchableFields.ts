/*
 * Reads the indexable body text and attachment names from stored mail columns, whose JSON may be
 * malformed. Doubt about protection yields an empty body, and unusable attachment data yields no
 * names.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { processMailBody } from 'corvane-mail-fts-text';
import { jsonParse } from 'corvane-spec';
import { hasProtectedBody } from '../mailCache/index.ts';
import { parseRecordColumn, type StorageMail } from '../storage/mailDb/index.ts';

type BodyColumns =
  'bodyHTML' | 'bodyPlain' | 'extendHeaders' | 'extData' | 'confidentialityForSave';

/** The text that may be indexed as a mail's body: none for confidential or encrypted mail. */
export function getSearchableBody(mail: Pick<StorageMail, BodyColumns>): EitherResult<string> {
  const extendHeaders = parseRecordColumn(mail.extendHeaders);
  const extData = parseRecordColumn(mail.extData);
  // An unreadable column might hide a mark of protection, so the body is withheld.
  if (!extendHeaders || !extData) return ok('');
  // Only the column's presence counts: even a stored "{}" marks the mail as protected.
  const confidentialityForSave = mail.confidentialityForSave === null ? undefined : {};
  if (hasProtectedBody({ extendHeaders, extData, confidentialityForSave })) return ok('');
  return processMailBody(mail.bodyHTML, mail.bodyPlain);
}

export function getAttachmentNames(json: string | null, nameField: string): { fileName: string }[] {
  // A null column parses to null, which is not an array and gives no names.
  const parsed = jsonParse(json ?? 'null');
  if (parsed.isErr() || !Array.isArray(parsed.value)) return [];
  return parsed.value.flatMap((entry) => {
    const fileName: unknown = entry?.[nameField];
    return typeof fileName === 'string' ? { fileName } : [];
  });
}
