import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isUnfinished } from './uploadStatus.ts';

/**
 * Returns a function to call after queuing uploads. Until they have ended, the host asks before it quits,
 * also when the drive's tab is closed.
 */
export function useGuardUploads(): () => void {
  const {
    accountId,
    driveSDK: { driveUploader },
  } = useCoreSDK();
  const { t } = useTranslation();
  const { markUnfinishedWork } = useUserAgent();
  return () => {
    if (!driveUploader.value.uploadTaskList.some(isUnfinished)) return;
    const release = markUnfinishedWork?.({
      accountId,
      text: t('drive.upload.unfinished'),
      interruptedText: t('drive.upload.interrupted'),
    });
    const unsubscribe = driveUploader.onUpdate(({ uploadTaskList }) => {
      if (uploadTaskList.some(isUnfinished)) return;
      unsubscribe();
      release?.();
    });
  };
}
