/*
 * Leads through three steps: upload a sheet, check how it was read, done. The latest upload report
 * is the central state; the sheet, the messages and the row count are derived from it on each
 * render, so clearing it clears them all. A successful upload moves on to the check by itself, and
 * confirming the check passes the sheet to the page before the last step offers what to do next.
 */
import { CorVaneCheckbox } from 'corvane-component';
import { useState } from 'react';
import { Banner } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MailMergeCompleteStep } from '../dialogs/MailMergeCompleteStep.tsx';
import { MailMergeStepsModal } from '../dialogs/MailMergeStepsModal.tsx';
import { MessageList } from '../dialogs/WarningTip.tsx';
import { type MergeSheet, toMergeSheet } from './mergeSheet.ts';
import { SheetTable } from './SheetTable.tsx';
import { UploadFile, type UploadInfo } from './UploadFile.tsx';

const steps = ['upload', 'check', 'done'] as const;

/** Uploads a sheet and shows how it was read. The page gets it only once the user has seen that. */
export function MailMergeSheetModal({
  variables,
  current,
  onSheet,
  onAddAttachments,
  onDone,
  onClose,
}: {
  /** The fields that the mail already uses. */
  variables: string[];
  current: MergeSheet | undefined;
  onSheet: (sheet: MergeSheet) => void;
  /** Absent while personal files can't be uploaded. */
  onAddAttachments: (() => void) | undefined;
  /** Closes the dialog for a user who writes the mail next. */
  onDone: () => void;
  onClose: () => void;
}) {
  const { t } = useTranslation();
  const [step, setStep] = useState<(typeof steps)[number]>('upload');
  const [info, setInfo] = useState<UploadInfo>();
  // Starts with the choice made for the current sheet. While personal files can't be uploaded, a
  // ticked box can still be cleared, but a cleared one can't be ticked.
  const [hasFiles, setHasFiles] = useState(current?.enableAttachmentForMailMerge ?? false);
  const rcptColumnName = t('mail.merge.recipient.mail.address');
  const attachmentColumnName = t('mail.merge.attachment.column');
  const { columns, errors = [], warnings = [] } = info?.result ?? {};
  // Rows are counted in the first column; before any result the count is 0.
  const count = columns?.[0]?.data?.length ?? 0;

  // Present only after a successful upload. Without it the steps dialog gets no `onNext`, so an
  // upload that is running or failed can't be confirmed.
  const sheet =
    info?.uploadState === 'success'
      ? toMergeSheet(info, rcptColumnName, attachmentColumnName)
      : undefined;

  // The page is told only when the check is left. After going back to the upload step, this
  // returns to the check with the same sheet and needs no new upload.
  function next() {
    if (step === 'check' && sheet) onSheet(sheet);
    setStep(step === 'check' ? 'done' : 'check');
  }

  const renderMessages = (type: 'error' | 'warning', messages: string[]) =>
    messages.length > 0 && (
      <Banner
        type={type}
        role="alert"
        message={<MessageList messages={messages} />}
        style={{ marginBottom: 12 }}
      />
    );

  return (
    <MailMergeStepsModal
      title={t('mail.merge.sheet.title')}
      steps={steps.map((name) => t(`mail.merge.step.${name}`))}
      currentStep={steps.indexOf(step)}
      width={760}
      footerLeading={step === 'check' && t('mail.merge.recipients', { count })}
      nextText={step === 'check' ? t('mail.merge.sheet.use') : undefined}
      onNext={sheet && next}
      onPrevious={() => setStep('upload')}
      onCancel={onClose}
    >
      {step === 'upload' && (
        <>
          <p>{t('mail.merge.sheet.intro', { column: rcptColumnName })}</p>
          <CorVaneCheckbox
            checked={hasFiles}
            disabled={!onAddAttachments && !hasFiles}
            onChange={({ target }) => {
              // The earlier result was read under the other choice, so it is dropped. The changed
              // key also remounts the upload area, and its unmounting expires an upload that is
              // still running, which could otherwise report a result for the old choice.
              setHasFiles(target.checked);
              setInfo(undefined);
            }}
          >
            {t('mail.merge.attachment.enable', { column: attachmentColumnName })}
          </CorVaneCheckbox>
          <UploadFile
            key={`${hasFiles}`}
            variables={variables}
            attachmentColumnName={attachmentColumnName}
            hasFiles={hasFiles}
            uploadInfo={info}
            onChangeUploadInfo={(changed) => {
              // Every report is kept, but only success changes the step. A sheet with errors stays
              // here, with its messages and its table below the upload area.
              setInfo(changed);
              if (changed.uploadState === 'success') setStep('check');
            }}
          />
          {renderMessages('error', errors)}
          {errors.length > 0 && <SheetTable columns={columns} />}
        </>
      )}
      {step === 'check' && (
        <>
          {renderMessages('warning', warnings)}
          <SheetTable columns={columns} />
        </>
      )}
      {step === 'done' && (
        <MailMergeCompleteStep
          title={t('mail.merge.sheet.done', { count })}
          description={t('mail.merge.sheet.done.hint')}
          actionText={t('mail.merge.sheet.write')}
          onAction={onDone}
          secondaryAction={
            sheet?.enableAttachmentForMailMerge && onAddAttachments
              ? { text: t('mail.merge.upload.personalized.attachment'), onAction: onAddAttachments }
              : undefined
          }
        />
      )}
    </MailMergeStepsModal>
  );
}
