import { useCallback } from 'react';
import { useCoreSDK, useFeatureSet, useUserSetting } from '#web/hooks/index.ts';

/** Whether the current account shows new-mail dots at all. */
export function useMailNotificationEnabled(): boolean {
  const { disableNewMailNotification, mailArriveNotificationSetting } = useFeatureSet();
  const mailNotifyEnabled = useUserSetting('mailNotifyEnabled');
  return (
    !disableNewMailNotification && (!mailArriveNotificationSetting || mailNotifyEnabled !== false)
  );
}

/** Returns a function that removes a folder's new-mail dot. */
export function useClearNewMailNotification() {
  const { eventBus } = useCoreSDK();
  return useCallback(
    (folderId: string) =>
      eventBus.emit('MailNavigationUpdate', { clearedNewMailFolderIds: [folderId] }),
    [eventBus],
  );
}
