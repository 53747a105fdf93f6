import type { CalendarFolder } from 'corvane-core-sdk';
import type { CalendarShareEntry } from 'corvane-request-routes';
import { isSameEmail } from 'corvane-spec';
import { useMemo, useState } from 'react';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { emailOf, getPermEmailsMap } from './aclChanges.ts';

type Sharing = Pick<CalendarFolder, 'defaultSharePermission' | 'shareACLList'>;

interface Attempt {
  sharing: Sharing;
  failedEmails: readonly string[];
  hasDefaultFailed: boolean;
}

/**
 * What the service has after a save. A request that failed may have taken effect all the same, as the
 * latest folder shows.
 */
function getSaved({ sharing, failedEmails, hasDefaultFailed }: Attempt, latest: Sharing): Sharing {
  const hasFailed = (entry: CalendarShareEntry) =>
    failedEmails.some((email) => isSameEmail(email, emailOf(entry)));
  return {
    defaultSharePermission: (hasDefaultFailed ? latest : sharing).defaultSharePermission,
    shareACLList: [
      ...sharing.shareACLList.filter((entry) => !hasFailed(entry)),
      ...latest.shareACLList.filter(hasFailed),
    ],
  };
}

/**
 * Saves the sharing of a folder. `saved` is what the edited one differs from: after half of a save has
 * failed, only by the rest.
 */
export function useSaveSharing(folder: CalendarFolder) {
  const { t } = useTranslation();
  const { calendarSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  // What somebody else grants meanwhile is not in the edited list, and saving must not withdraw it.
  const [last, setLast] = useState<Attempt>({
    sharing: folder,
    failedEmails: [],
    hasDefaultFailed: false,
  });
  const saved = useMemo(() => getSaved(last, folder), [last, folder]);

  /**
   * Sends what differs, and reports the outcome. `isDone` is false if something is left to save. People
   * whom the service refuses next to others are not.
   */
  async function save(
    sharing: Sharing,
  ): Promise<{ isDone: boolean; failedEmails: readonly string[] }> {
    const { defaultSharePermission, shareACLList } = sharing;
    const changesDefault = defaultSharePermission !== saved.defaultSharePermission;
    const permEmailsMap = getPermEmailsMap(saved.shareACLList, shareACLList);
    const changesMembers = Object.values(permEmailsMap).some((emails) => emails.length > 0);
    if (!changesDefault && !changesMembers) return { isDone: true, failedEmails: [] };

    const model = calendarSDK.getCalendarFolderRM();
    const [defaultResult, membersResult] = await Promise.all([
      changesDefault ? model.updateCalendarFolder({ id: folder.id, defaultSharePermission }) : null,
      calendarSDK.changeFolderShareToPermissions({ folderId: folder.id, permEmailsMap }),
    ]);
    const failedEmails = membersResult.isErr() ? membersResult.value.failedList : [];
    const hasDefaultFailed = defaultResult?.isErr() ?? false;
    setLast({ sharing, failedEmails, hasDefaultFailed });
    // Either request may have reloaded the calendars before the other one took effect.
    if (changesDefault && changesMembers) await model.reload({ isSilence: true });

    if (membersResult.isErr()) {
      const { code, reason, successCount, failedCount, isRefusal } = membersResult.value;
      const counts = { successCount, failedCount, failedList: failedEmails.join(listSeparator()) };
      const text = t('calendar.share.to.failed.info.message', counts);
      showError({ code, reason, message: text }, 'misctext.operate.fail');
      return { isDone: isRefusal && successCount > 0 && !hasDefaultFailed, failedEmails };
    }
    if (defaultResult?.isErr()) {
      const error = { ...defaultResult.value, traceId: undefined };
      showError(error, 'calendar.share.change.permission.failed');
      return { isDone: false, failedEmails };
    }
    void message.success(t('calendar.set.share.update.success'));
    return { isDone: true, failedEmails };
  }

  const hasFailed = last.hasDefaultFailed || last.failedEmails.length > 0;
  return { saved, hasFailed, save };
}
