import type { CalendarFolder } from 'corvane-core-sdk';
import { GlobalErrCode } from 'corvane-err-utils';
import type { CalendarShareEntry } from 'corvane-request-routes';
import { useRef } from 'react';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { emailOf, getPermEmailsMap } from './aclChanges.ts';

type Sharing = Pick<CalendarFolder, 'defaultSharePermission' | 'shareACLList'>;

/**
 * Returns a function that sends what differs from the folder, and reports the outcome. It resolves to
 * false if something is left to save: the next call sends only that. People whom the service refuses
 * next to others are not.
 */
export function useSaveSharing(folder: CalendarFolder) {
  const { t } = useTranslation();
  const { calendarSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const saved = useRef<Sharing>(folder);

  return async ({ defaultSharePermission, shareACLList }: Sharing): Promise<boolean> => {
    const before = saved.current;
    const changesDefault = defaultSharePermission !== before.defaultSharePermission;
    const permEmailsMap = getPermEmailsMap(before.shareACLList, shareACLList);
    const changesMembers = Object.values(permEmailsMap).some((emails) => emails.length > 0);
    if (!changesDefault && !changesMembers) return true;

    const model = calendarSDK.getCalendarFolderRM();
    const [defaultResult, membersResult] = await Promise.all([
      changesDefault ? model.updateCalendarFolder({ id: folder.id, defaultSharePermission }) : null,
      calendarSDK.changeFolderShareToPermissions({ folderId: folder.id, permEmailsMap }),
    ]);
    const failedEmails = membersResult.isErr() ? membersResult.value.failedList : [];
    const hasFailed = (entry: CalendarShareEntry) => failedEmails.includes(emailOf(entry));
    saved.current = {
      defaultSharePermission: defaultResult?.isErr()
        ? before.defaultSharePermission
        : defaultSharePermission,
      shareACLList: [
        ...shareACLList.filter((entry) => !hasFailed(entry)),
        ...before.shareACLList.filter(hasFailed),
      ],
    };
    // Either request may have reloaded the calendars before the other one took effect.
    if (changesDefault && changesMembers) await model.reload({ isSilence: true });

    if (membersResult.isErr()) {
      const { code, reason, successCount, failedCount, failedList } = membersResult.value;
      const counts = { successCount, failedCount, failedList: failedList.join(listSeparator()) };
      const text = t('calendar.share.to.failed.info.message', counts);
      showError({ code, reason, message: text }, 'misctext.operate.fail');
      const isRefusal = code === GlobalErrCode.CALENDAR_CHANGE_FOLDER_SHARE_TO_PARTIAL_FAILED;
      return isRefusal && successCount > 0 && !defaultResult?.isErr();
    }
    if (defaultResult?.isErr()) {
      const error = { ...defaultResult.value, traceId: undefined };
      showError(error, 'calendar.share.change.permission.failed');
      return false;
    }
    void message.success(t('calendar.set.share.update.success'));
    return true;
  };
}
