import type { CalendarFolder } from 'corvane-core-sdk';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { getPermEmailsMap } from './aclChanges.ts';

type Sharing = Pick<CalendarFolder, 'defaultSharePermission' | 'shareACLList'>;

/**
 * Returns a function that sends what differs from the folder, and reports the outcome. It resolves to
 * false if nothing could be saved.
 */
export function useSaveSharing(folder: CalendarFolder) {
  const { t } = useTranslation();
  const { calendarSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();

  return async ({ defaultSharePermission, shareACLList }: Sharing): Promise<boolean> => {
    const changesDefault = defaultSharePermission !== folder.defaultSharePermission;
    const permEmailsMap = getPermEmailsMap(folder.shareACLList, shareACLList);
    const changesMembers = Object.values(permEmailsMap).some((emails) => emails.length > 0);
    if (!changesDefault && !changesMembers) return true;

    const model = calendarSDK.getCalendarFolderRM();
    const [defaultResult, membersResult] = await Promise.all([
      changesDefault ? model.updateCalendarFolder({ id: folder.id, defaultSharePermission }) : null,
      calendarSDK.changeFolderShareToPermissions({ folderId: folder.id, permEmailsMap }),
    ]);
    // Either request may have reloaded the calendars before the other one took effect.
    if (changesDefault && changesMembers) await model.reload({ isSilence: true });

    if (membersResult.isErr()) {
      const { code, reason, successCount, failedCount, failedList } = membersResult.value;
      const counts = { successCount, failedCount, failedList: failedList.join(listSeparator()) };
      const text = t('calendar.share.to.failed.info.message', counts);
      showError({ code, reason, message: text }, 'misctext.operate.fail');
      return successCount > 0 || defaultResult?.isOk() === true;
    }
    if (defaultResult?.isErr()) {
      const error = { ...defaultResult.value, traceId: undefined };
      showError(error, 'calendar.share.change.permission.failed');
      return changesMembers;
    }
    void message.success(t('calendar.set.share.update.success'));
    return true;
  };
}
