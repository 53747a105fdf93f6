import { useCoreSDK, useMarkUnfinishedItems } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isUnfinished } from './uploadStatus.ts';

/**
 * Returns a function to call after queuing uploads. Until they have ended, the host asks before it quits,
 * also when the drive's tab is closed.
 */
export function useGuardUploads(): () => void {
  const { driveUploader } = useCoreSDK().driveSDK;
  const { t } = useTranslation();
  const markUnfinishedItems = useMarkUnfinishedItems();
  return () => {
    const markRemaining = markUnfinishedItems(t('drive.upload.title'));
    function update() {
      const remaining = driveUploader.value.uploadTaskList.filter(isUnfinished);
      markRemaining(remaining.map(({ filename }) => filename));
      if (remaining.length === 0) unsubscribe();
    }
    const unsubscribe = driveUploader.onUpdate(update);
    update();
  };
}
