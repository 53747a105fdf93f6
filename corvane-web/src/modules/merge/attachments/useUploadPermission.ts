import { useAttachmentUploadPermissions } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

/** Whether personal files may be uploaded, and what to tell the user if a policy forbids it. */
export function useUploadPermission() {
  const { t } = useTranslation();
  const permission = useAttachmentUploadPermissions().normalAttachmentUploadPermission;
  const isDenied = permission === 'denied-by-conditional-access';
  return {
    canUpload: permission === 'allowed',
    deniedReason: isDenied ? t('iam.operation.denied.tooltip') : undefined,
  };
}
