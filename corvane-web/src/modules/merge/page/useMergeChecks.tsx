/*
 * Holds the questions and checks that stand between a merge and its sending or saving. For a send,
 * the service first checks the rows, then a single dialog sums up the merge, and the caller gets
 * either the options for the send or undefined, which means stop. Rows that the service rejects
 * are kept as state for the caller to show and clear. Since the sheet, its match and the
 * permission may change during each wait, they are read again from a ref instead of from the
 * render's closure.
 */
import { parseInertHtml } from 'corvane-utils/dom';
import { useRef, useState } from 'react';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useLatest } from '#web/hooks/useLatest.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { Composer, SendDialogs } from '#web/modules/compose/index.ts';
import { formatVariable, getMatchedAllVariables } from '#web/modules/editor/index.ts';
import { countUnmatchedRows } from '../attachments/matching.ts';
import { useUploadPermission } from '../attachments/useUploadPermission.ts';
import type { MergeSheet } from '../sheet/mergeSheet.ts';
import type { FailedRow } from './MailMergeSendCheckDetailModal.tsx';
import { findEmptyFields, MergeSummary } from './MergeSummary.tsx';
import type { MergeData } from './useMergeData.ts';

/**
 * HTML is reduced to its text first, so a variable whose characters are spread over several tags
 * is still read as one.
 */
function readTexts({ value: { mailData } }: Composer): string[] {
  const { content, contentType } = mailData.body;
  const text = contentType === 'html' ? parseInertHtml(content).body.textContent : content;
  return [mailData.subject, text];
}

/** The names of the variables in a composer's subject and body. */
export function getUsedVariables(composer: Composer): string[] {
  const found = readTexts(composer).flatMap(getMatchedAllVariables);
  // Non-breaking spaces inside a name become plain ones, so two spellings that look the same count
  // as one name and can equal a field of the sheet.
  return [...new Set(found.map(({ name }) => name.replaceAll('\u00a0', ' ').trim()))];
}

/** What is asked before a merge is saved or sent. */
export function useMergeChecks(
  composer: Composer,
  data: MergeData,
  openDialog: (name: 'sheet' | 'attachments') => void,
) {
  const { t } = useTranslation();
  const { requestClient } = useCoreSDK();
  const { confirm, message } = useUserAgent();
  const showError = useShowError();
  const permission = useUploadPermission();
  const [failedRows, setFailedRows] = useState<readonly FailedRow[]>([]);
  // A ref, because setting it needs no render and must be visible to the next call at once.
  const isSaveDraftConfirmShowed = useRef(false);
  // The permission can change, and matching can finish, while a question is open.
  const latest = useLatest({ ...data, ...permission });

  // True only if the request succeeded and no row failed. A failed request shows its error and
  // leaves the earlier list of rows as it was.
  async function checkRows(fileId: string, dialogs: SendDialogs): Promise<boolean> {
    const result = await requestClient.request('MailMergeCheckSend', { fileId });
    if (result.isErr()) {
      showError(result.value, 'mail.merge.send.check.failed');
      return false;
    }
    const { failedRows = [] } = result.value;
    if (failedRows.length > 0) await dialogs.whenInUse();
    // An empty list is stored too, which clears the failures of an earlier check.
    setFailedRows(failedRows);
    return failedRows.length === 0;
  }

  /** A merge is many mails that can't be taken back, so there is always one question. */
  async function confirmMails(sheet: MergeSheet, dialogs: SendDialogs): Promise<boolean> {
    const { isConfirmed } = await dialogs.confirm({
      title: t('mail.merge.send.confirm.title', { count: sheet.recipients.length }),
      content: summarise(sheet),
      okText: t('compose.send'),
      isFinal: true,
    });
    return isConfirmed;
  }

  function summarise(sheet: MergeSheet) {
    // Nameless variables are dropped here and reported once below, in their written form.
    const used = getUsedVariables(composer).filter(Boolean);
    const unknown = used.filter((name) => !sheet.fields.includes(name));
    // Whoever types "${" and chooses no field leaves one without a name.
    if (readTexts(composer).some((text) => /\$\{\s*\}/.test(text)))
      unknown.push(formatVariable(''));
    return <MergeSummary unknownNames={unknown} emptyFields={findEmptyFields(sheet, used)} />;
  }

  async function confirmUnmatchedAttachments(
    sheet: MergeSheet,
    dialogs: SendDialogs,
  ): Promise<boolean> {
    const { canUpload, deniedReason } = latest.current;
    const { isConfirmed, isDismissed } = await dialogs.confirm({
      title: t('mail.merge.send.unmatched.attachment.confirm.title'),
      content: (
        <>
          {deniedReason && <p>{deniedReason}</p>}
          <p>{t('mail.merge.send.confirm.title', { count: sheet.recipients.length })}</p>
          {summarise(sheet)}
        </>
      ),
      okText: t('mail.merge.send.unmatched.attachment.direct'),
      cancelText: t(canUpload ? 'mail.merge.send.unmatched.attachment.process' : 'misctext.cancel'),
      isFinal: true,
    });
    // The first `canUpload` tells what the cancel button offered when the dialog opened, the
    // latest one whether uploading is still possible. Both must hold, and closing the dialog
    // without choosing a button doesn't count as a wish to process.
    const wantsToProcess = !isConfirmed && !isDismissed && canUpload;
    if (wantsToProcess && latest.current.canUpload) openDialog('attachments');
    return isConfirmed;
  }

  async function confirmSend(dialogs: SendDialogs) {
    const { sheet, fileId } = latest.current;
    if (!sheet || !fileId) {
      void message.warning(t('mail.merge.send.no.sheet'));
      return void openDialog('sheet');
    }
    if (!(await checkRows(fileId, dialogs))) return;

    // A match that is missing, running or for an older sheet attaches nothing.
    const { match } = latest.current;
    // Without a current match the sheet's own count decides: if it names 3 files and nothing is
    // matched yet, the question about unmatched attachments is asked.
    const hasUnmatchedMailMergeAttachments =
      sheet.enableAttachmentForMailMerge &&
      (match ? countUnmatchedRows(match.rows) > 0 : sheet.totalAttachmentCount > 0);
    const confirmSheet = hasUnmatchedMailMergeAttachments
      ? confirmUnmatchedAttachments
      : confirmMails;
    if (!(await confirmSheet(sheet, dialogs))) return;
    // The user agreed to the sheet that was summed up, so a sheet that was replaced meanwhile
    // stops the send.
    if (latest.current.sheet !== sheet) return;

    const hasPersonalFiles = match?.rows.some((row) => row.matchedAttachments?.length) ?? false;
    return {
      skipMissingAttachmentReminder: hasUnmatchedMailMergeAttachments || hasPersonalFiles,
      sheetRecipients: sheet.recipients,
    };
  }

  async function confirmSave(): Promise<boolean> {
    // Without a sheet, or with one that has no fields, there is nothing to ask. The flag is set
    // before the answer comes, so a refusal also uses up the one question.
    if (isSaveDraftConfirmShowed.current || !data.sheet?.fields.length) return true;
    isSaveDraftConfirmShowed.current = true;
    const { isConfirmed } = await confirm({
      title: t('mail.merge.save.draft.confirm.title'),
      content: t('mail.merge.save.draft.confirm.content'),
      okText: t('misctext.save'),
      cancelText: t('misctext.cancel'),
    });
    return isConfirmed;
  }

  return { confirmSend, confirmSave, failedRows, clearFailedRows: () => setFailedRows([]) };
}
