/*
 * Leads the user through choosing files, checking the match and finishing. The upload hook's
 * `modalState` drives the first two steps, and a local flag marks the move to the last. Dropped
 * files, picked files and retries all enter through one guarded start function. A failure dialog
 * can lie over the current step, and its retry starts a new run with just the failed files.
 */
import type { MailMergeAttachment } from 'corvane-core-sdk';
import { useState } from 'react';
import { CorVaneButton } from '#web/components/index.ts';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { assetsResolver } from '#web/service/assets/index.ts';
import { selectFiles } from '#web/utils/index.ts';
import { FileDropArea } from '../dialogs/FileDropArea.tsx';
import { CentredStep, MailMergeCompleteStep } from '../dialogs/MailMergeCompleteStep.tsx';
import { MailMergeStepsModal } from '../dialogs/MailMergeStepsModal.tsx';
import { MessageList } from '../dialogs/WarningTip.tsx';
import type { MergeSheet } from '../sheet/mergeSheet.ts';
import { MailMergeAttachmentMatchResult } from './MailMergeAttachmentMatchResult.tsx';
import { MailMergeAttachmentUploadFailureModal } from './MailMergeAttachmentUploadFailureModal.tsx';
import { countUnmatchedRows, type MatchResult } from './matching.ts';
import { useAttachmentUpload } from './useAttachmentUpload.ts';
import { useUploadPermission } from './useUploadPermission.ts';

/**
 * The status role lets a screen reader announce the progress text as it changes; the picture is
 * decorative and has an empty alt.
 */
function MailMergeAttachmentMatchingLoading({ text }: { text: string }) {
  return (
    <CentredStep role="status">
      <img src={assetsResolver.resolve('image/search.png')} width={120} height={120} alt="" />
      {text}
    </CentredStep>
  );
}

/** Matching creates a new data file, which the page gets only when the user finishes the dialog. */
export function MailMergeAttachmentUploadModal({
  sheet,
  uploadedAttachments,
  onMatchResultChange,
  onDone,
  onClose,
}: {
  sheet: MergeSheet;
  /** From an earlier run of the dialog. */
  uploadedAttachments: readonly MailMergeAttachment[];
  onMatchResultChange: (result: MatchResult) => void;
  /** Closes the dialog for a user who writes the mail next. */
  onDone: () => void;
  /**
   * Called on cancel, without handing over a match, even a finished one.
   */
  onClose: () => void;
}) {
  const { t } = useTranslation();
  const { confirm } = useUserAgent();
  const { canUpload, deniedReason } = useUploadPermission();
  // `uploadedAttachments` only seeds the hook's map on the first render; a later change of the
  // prop has no effect.
  const { modalState, failures, ...upload } = useAttachmentUpload(sheet, uploadedAttachments);
  // Never set back to false: the last step hides the footer and with it the way back, so the user
  // can only finish or close.
  const [isReviewed, setIsReviewed] = useState(false);
  // Defined only while a match is complete. The footer handlers depend on it too, so neither can
  // run during an upload.
  const match = modalState.contentType === 'complete' ? modalState : undefined;
  // Counts rows that lack a file or carry an error. A row that names no attachments at all is not
  // counted.
  const unmatchedCount = countUnmatchedRows(match?.rows ?? []);
  // The permission is checked here as well as on the buttons, because the drop area still accepts
  // drops while the buttons are disabled.
  const startUpload = (files: readonly File[]) => canUpload && upload.startUpload(files);

  // Unmatched rows do not block the user, but going on with them takes a confirmation. With none,
  // the last step follows at once.
  async function handleNext() {
    if (unmatchedCount > 0) {
      const { isConfirmed } = await confirm({
        title: t('mail.merge.continue.upload.attachment.title'),
        content: t('mail.merge.continue.upload.attachment.content'),
        okText: t('common.continue'),
        cancelText: t('misctext.cancel'),
      });
      // Declining leaves the match table in place, from where the user can go back and add files.
      if (!isConfirmed) return;
    }
    setIsReviewed(true);
  }

  // Hands over the match before `onDone` closes the dialog.
  function finishUpload() {
    if (!match) return;
    onMatchResultChange(match);
    onDone();
  }

  // A denial reason takes the place of the drop hint, so the user sees why the buttons are
  // disabled.
  const choice = (
    <>
      <MessageList
        messages={([1, 2, 3] as const).map((line) =>
          t(`mail.merge.upload.personalized.attachment.desc.${line}`),
        )}
      />
      <FileDropArea text={deniedReason ?? t('mail.merge.attachment.drop')} onFiles={startUpload}>
        {(['files', 'folder'] as const).map((kind) => (
          <CorVaneButton
            key={kind}
            disabled={!canUpload}
            onClick={() =>
              selectFiles({ multiple: true, openDirectory: kind === 'folder' }).then(startUpload)
            }
          >
            {t(`mail.merge.attachment.choose.${kind}`)}
          </CorVaneButton>
        ))}
      </FileDropArea>
    </>
  );
  // After a match this tells how many rows are unmatched, before it how many files are kept from
  // earlier. With 2 unmatched rows the count is 2; with 0 the value is `false`, which renders
  // nothing and becomes undefined for the last step's description.
  const summary = match
    ? unmatchedCount > 0 && t('mail.merge.attachment.unmatched', { count: unmatchedCount })
    : upload.uploadedCount > 0 && t('mail.merge.attachment.kept', { count: upload.uploadedCount });

  // Choosing is step 0. Matching and its result share step 1, since `Number(false)` adds 0, and a
  // reviewed match gives 1 + 1 = 2, the last of the three steps.
  return (
    <MailMergeStepsModal
      title={t('mail.merge.upload.personalized.attachment')}
      steps={(['files', 'match', 'done'] as const).map((step) => t(`mail.merge.step.${step}`))}
      currentStep={modalState.contentType === 'choosing' ? 0 : 1 + Number(isReviewed)}
      width={760}
      footerLeading={summary}
      onPrevious={match && upload.chooseMore}
      onNext={match && handleNext}
      onCancel={onClose}
    >
      {modalState.contentType === 'choosing' && choice}
      {modalState.contentType === 'matching' && (
        <MailMergeAttachmentMatchingLoading
          text={t('mail.merge.attachment.progress', {
            done: modalState.doneCount,
            total: modalState.total,
          })}
        />
      )}
      {match && !isReviewed && <MailMergeAttachmentMatchResult rows={match.rows} />}
      {match && isReviewed && (
        <MailMergeCompleteStep
          title={t('mail.merge.attachment.done')}
          description={summary || undefined}
          actionText={t('mail.merge.attachment.use')}
          onAction={finishUpload}
        />
      )}
      {failures.length > 0 && (
        <MailMergeAttachmentUploadFailureModal
          failures={failures}
          retryDisabled={!canUpload}
          retryDisabledReason={deniedReason}
          onRetry={() => startUpload(failures.map(({ file }) => file))}
          onCancel={upload.dismissFailures}
        />
      )}
    </MailMergeStepsModal>
  );
}
