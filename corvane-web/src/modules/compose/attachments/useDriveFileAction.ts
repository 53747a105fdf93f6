import { getStorageTypeByNetDriveType, MailAttachmentType, NetDriveType } from 'corvane-core-sdk';
import { useFeatureSet, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useNetDriveFileSelectModal } from '#web/modules/drive/index.ts';
import type { AttachmentTarget } from './AttachmentTarget.ts';

/** `addDriveFiles` is absent for an account without a drive. */
export function useDriveFileAction(composer: AttachmentTarget) {
  const { t } = useTranslation();
  const email = useUserSetting('email');
  const isForbidden = useUserSetting('disableDriveAttachment');
  const { disableDrive } = useFeatureSet();
  const { select, modalPlaceholder: ctxHolder } = useNetDriveFileSelectModal();
  if (!email || disableDrive || isForbidden) return { ctxHolder };

  const addDriveFiles = async () => {
    const picked = await select({
      modalTitle: t('drive.select.files.modal.title.common'),
      defaultDrive: { type: NetDriveType.NetDisk, owner: email },
      selectType: 'File',
    });
    if (!picked?.files) return;
    composer.appendUploadedAttachments(
      picked.files.map(({ fileId, fileName, size, owner }) => ({
        type: MailAttachmentType.NetDriveAttachment,
        storageType: getStorageTypeByNetDriveType(NetDriveType.NetDisk),
        attachmentId: fileId,
        filename: fileName,
        size,
        owner,
      })),
    );
  };
  return { ctxHolder, addDriveFiles };
}
