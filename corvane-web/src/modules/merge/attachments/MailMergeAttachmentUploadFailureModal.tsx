/*
 * Shows failed uploads as a table of file names and reasons, in a dialog whose primary button
 * retries them. It holds no state, so the caller decides when it appears and what a retry sends.
 */
import { Typography } from 'antd';
import { CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { MergeTable } from '../dialogs/MergeTable.tsx';
import type { UploadFailure } from './useAttachmentUpload.ts';

type Failures = { failures: readonly UploadFailure[] };

/**
 * The table asks for cells by row index; an index outside the list gives undefined, which the
 * table shows as an empty cell.
 */
function MailMergeAttachmentUploadFailureResult({ failures }: Failures) {
  const { t } = useTranslation();
  return (
    <MergeTable
      label={t('mail.merge.attachment.upload.result.title')}
      rowCount={failures.length}
      rowHeight={54}
      columns={[
        { title: t('misctext.fileName'), width: 300, getText: (row) => failures[row]?.fileName },
        {
          title: t('mail.merge.attachment.upload.failure.reason'),
          width: 420,
          // The table also puts this text in the cell's title, so hovering shows a long reason in
          // full.
          getText: (row) => failures[row]?.message,
        },
      ]}
    />
  );
}

/**
 * `open` is fixed, so neither handler closes the dialog by itself: the parent has to stop
 * rendering it.
 */
export function MailMergeAttachmentUploadFailureModal({
  failures,
  onCancel,
  onRetry,
  retryDisabled,
  retryDisabledReason,
}: Failures & {
  onCancel: () => void;
  onRetry: () => void;
  retryDisabled: boolean;
  /**
   * Shown in the footer whenever it is given, even if retrying is enabled.
   */
  retryDisabledReason?: string;
}) {
  const { t } = useTranslation();
  return (
    <CorVaneModal
      open
      size={840}
      titleOption={{ title: t('mail.merge.attachment.upload.result.title') }}
      footerLeading={<Typography.Text type="secondary">{retryDisabledReason}</Typography.Text>}
      okText={t('mail.merge.attachment.upload.retry.all')}
      okButtonProps={{ disabled: retryDisabled }}
      onOk={onRetry}
      onCancel={onCancel}
    >
      <MailMergeAttachmentUploadFailureResult failures={failures} />
    </CorVaneModal>
  );
}
