import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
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
  const { markUnsavedDraft } = useUserAgent();
  return () => {
    if (!driveUploader.value.uploadTaskList.some(isUnfinished)) return;
    const release = markUnsavedDraft?.({ accountId });
    const unsubscribe = driveUploader.onUpdate(({ uploadTaskList }) => {
      if (uploadTaskList.some(isUnfinished)) return;
      unsubscribe();
      release?.();
    });
  };
}
