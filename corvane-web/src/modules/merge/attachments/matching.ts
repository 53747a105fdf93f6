/*
 * Asks the service to match uploaded files to a sheet's rows and reduces each row to one of three
 * statuses. The match table and the dialog's count use the same status function, so they agree on
 * which rows are unmatched.
 */
import type { MailMergeAttachment } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { MailMergeMatchRow } from 'corvane-request-routes';
import type { CoreSDK } from '#web/hooks/index.ts';
import type { MergeSheet } from '../sheet/mergeSheet.ts';

export type MatchRow = MailMergeMatchRow & { recipientName?: string };

export interface MatchResult {
  /** The data file that matching has created. */
  fileId: string;
  /**
   * Must be in the sheet's row order, because recipient names are joined by index.
   */
  rows: readonly MatchRow[];
  uploadedAttachments: readonly MailMergeAttachment[];
}

/**
 * The keys also form the status type, so a new status needs its text key here.
 */
export const attachmentMatchStatusI18nKey = {
  matched: 'mail.merge.match.matched',
  none: 'mail.merge.match.none',
  unmatched: 'mail.merge.match.unmatched',
} as const;

/**
 * Two missing names count as 2, with or without an error message. An error with no names counts as
 * 1, so the row still shows as unmatched.
 */
export function getMailMergeUnmatchedAttachmentCount(row: MatchRow): number {
  return row.unmatchedAttachmentNames?.length || (row.errorMessage ? 1 : 0);
}

/**
 * A missing file outweighs found ones: 3 matched and 1 missing gives `unmatched`. `none` means
 * neither found nor missing files and no error.
 */
export function getMatchStatus(row: MatchRow): keyof typeof attachmentMatchStatusI18nKey {
  if (getMailMergeUnmatchedAttachmentCount(row) > 0) return 'unmatched';
  return row.matchedAttachments?.length ? 'matched' : 'none';
}

export const countUnmatchedRows = (rows: readonly MatchRow[]) =>
  rows.filter((row) => getMatchStatus(row) === 'unmatched').length;

/** Has the service tie uploaded files to the rows of a sheet. */
export async function matchAttachments(
  { requestClient }: Pick<CoreSDK, 'requestClient'>,
  sheet: MergeSheet,
  uploadedAttachments: readonly MailMergeAttachment[],
): Promise<EitherResult<MatchResult>> {
  const response = await requestClient.request('MailMergeMatchAttachments', {
    fileId: sheet.fileId,
    attachments: uploadedAttachments,
  });
  if (response.isErr()) return response;
  const { fileId, rows = [] } = response.value;
  // Missing rows are read as an empty list, but without a file id there is no data file to hand
  // on, so that is an error.
  if (!fileId) {
    const code = GlobalErrCode.MAIL_MERGE_ATTACHMENT_FILE_ID_MISSING;
    return err({ code, reason: 'The response has no file id.' });
  }
  // A row beyond the known names gets undefined, and the table then shows its `rcpt`.
  const named = rows.map((row, index) => ({ ...row, recipientName: sheet.recipientNames[index] }));
  return ok({ fileId, rows: named, uploadedAttachments });
}
