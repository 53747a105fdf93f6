/*
 * Shows the attachments of a previewed mail as a row of chips and passes a clicked one to the
 * caller. An empty list renders nothing, not even the label.
 */
import type { MailMergeFile } from 'corvane-request-routes';
import { getFileExtensionByName } from 'corvane-spec';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { resolveFileTypeImageSrcPath } from '#web/service/assets/index.ts';
import { Chip, Chips } from '../page/rowParts.ts';

export function MailMergePreviewAttachmentList({
  attachments,
  isDisabled,
  disabledReason,
  onPreview,
}: {
  attachments: readonly MailMergeFile[];
  isDisabled: boolean;
  disabledReason: string | undefined;
  onPreview: (attachment: MailMergeFile & { name: string }) => void;
}) {
  const { t } = useTranslation();
  if (attachments.length === 0) return null;
  return (
    <Chips>
      {t('label.nocolon.attachment.space') + t('common.colon')}
      {attachments.map((attachment) => {
        // An empty name gets the default as well. The icon, the label and the preview all use this
        // value, which is how `onPreview` can promise a name.
        const name = attachment.name || t('mail.attachment.default.name');
        const picture = resolveFileTypeImageSrcPath(getFileExtensionByName(name));
        return (
          <Chip
            key={attachment.attachmentId ?? attachment.path ?? name}
            disabled={isDisabled}
            title={disabledReason ?? name}
            onClick={(event) => {
              // Keeps the click from also reaching handlers on the elements around the chip.
              event.stopPropagation();
              onPreview({ ...attachment, name });
            }}
          >
            <img src={picture} width={16} height={16} alt="" />
            <span>{name}</span>
          </Chip>
        );
      })}
    </Chips>
  );
}
