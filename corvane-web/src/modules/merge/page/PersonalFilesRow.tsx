import { AttachmentIcon, UploadOneLOutlinedIcon } from 'corvane-component';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { countUnmatchedRows } from '../attachments/matching.ts';
import { useUploadPermission } from '../attachments/useUploadPermission.ts';
import { Chip } from './rowParts.ts';
import type { MergeData } from './useMergeData.ts';

function MailMergeAttachmentPendingCard(props: {
  totalAttachmentCount: number;
  onUpload: () => void;
  uploadDisabled: boolean;
  uploadDisabledReason?: string;
}) {
  const { t } = useTranslation();
  const total = props.totalAttachmentCount;
  return (
    <Chip
      disabled={props.uploadDisabled}
      title={props.uploadDisabledReason}
      onClick={props.onUpload}
    >
      <UploadOneLOutlinedIcon size={20} />
      <span>{t('mail.merge.upload.personalized.attachment')}</span>{' '}
      <small>{t('mail.merge.personalized.attachment.pending.summary', { total })}</small>
    </Chip>
  );
}

export function PersonalFilesRow({
  data: { sheet, match, isRecommitting },
  isDisabled,
  onOpen,
}: {
  data: MergeData;
  isDisabled: boolean;
  onOpen: () => void;
}) {
  const { t } = useTranslation();
  const { canUpload, deniedReason } = useUploadPermission();
  if (isRecommitting) return <span role="status">{t('mail.merge.attachment.rematching')}</span>;
  if (!match) {
    return (
      <MailMergeAttachmentPendingCard
        totalAttachmentCount={sheet?.totalAttachmentCount ?? 0}
        uploadDisabled={isDisabled || !canUpload}
        uploadDisabledReason={deniedReason}
        onUpload={onOpen}
      />
    );
  }
  const count = countUnmatchedRows(match.rows);
  return (
    <Chip disabled={isDisabled || !canUpload} title={deniedReason} onClick={onOpen}>
      <AttachmentIcon size={16} />
      <span>{t('mail.merge.attachment.count', { count: match.uploadedAttachments.length })}</span>{' '}
      <small data-warning={count > 0}>
        {count > 0
          ? t('mail.merge.attachment.unmatched', { count })
          : t('mail.merge.attachment.allMatched')}
      </small>
    </Chip>
  );
}
