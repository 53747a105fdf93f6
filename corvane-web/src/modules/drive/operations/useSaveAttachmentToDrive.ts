import { type AttachmentEntry, NetDriveType } from 'corvane-core-sdk';
import {
  useCoreSDK,
  useFeatureSet,
  useShowError,
  useUserAgent,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useNetDriveFileSelectModal } from '../picker/useNetDriveFileSelectModal.tsx';

/** `saveToDrive` is absent for an account without a drive. Render `modalPlaceholder` once. */
export function useSaveAttachmentToDrive() {
  const { t } = useTranslation();
  const { attachmentSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const owner = useUserSetting('email');
  const { disableDrive } = useFeatureSet();
  const { select, modalPlaceholder } = useNetDriveFileSelectModal();
  if (!owner || disableDrive) return { modalPlaceholder };

  const saveToDrive = async (attachment: AttachmentEntry) => {
    const picked = await select({
      modalTitle: t('drive.save.attachment'),
      defaultDrive: { type: NetDriveType.NetDisk, owner },
      selectType: 'Folder',
      disableGroupDrive: true,
    });
    if (!picked?.folder) return;
    const netDriveFolderId = picked.folder.id;
    const saved = await attachmentSDK.saveToNetDrive({ netDriveFolderId, attachment });
    if (saved.isErr()) showError(saved.value, 'drive.save.attachment.failed');
    else void message.success(t('drive.save.attachment.success'));
  };
  return { modalPlaceholder, saveToDrive };
}
