import { GlobalErrCode } from 'corvane-err-utils';
import type { CalendarFolderPermission } from 'corvane-interface';
import { succeeded, useCoreSDK, useReportOutcome, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import type { CalendarAction } from './calendarAction.ts';

type ShareParams = { recipientEmails: readonly string[]; permission: CalendarFolderPermission };

export function useChangeFolderShareToAction({
  folderId,
}: {
  folderId: string;
}): Required<CalendarAction<ShareParams>> {
  const { t } = useTranslation();
  const { calendarSDK } = useCoreSDK();
  const showError = useShowError();
  return {
    title: t('calendar.folder.share.modal.title'),
    async action(params) {
      if (params.recipientEmails.length === 0) return succeeded;
      const result = await calendarSDK.changeFolderShareTo({ ...params, folderId });
      if (result.isOk()) return succeeded;

      const { failedRecipientEmails: failed, ...error } = result.value;
      const summary = t('misctext.share.to.failed.message', {
        successCount: Math.max(0, params.recipientEmails.length - failed.length),
        failedCount: failed.length,
        failedList: failed.join(listSeparator()),
      });
      showError({ ...error, message: error.message || summary }, 'misctext.operate.fail');
      // A retry would only have the same addresses refused again.
      const isPartial = error.code === GlobalErrCode.CALENDAR_CHANGE_FOLDER_SHARE_TO_PARTIAL_FAILED;
      return { isSuccess: isPartial };
    },
  };
}

export function useChangeFolderColorAction(): Required<
  CalendarAction<{ folderId: string; color: string }>
> {
  const { t } = useTranslation();
  const { calendarSDK } = useCoreSDK();
  const report = useReportOutcome();
  return {
    title: t('misctext.change.color'),
    action: async ({ folderId: id, color }) =>
      report(await calendarSDK.getCalendarFolderRM().updateCalendarFolder({ id, color }), {
        failureKey: 'calendar.folder.change.color.failed',
      }),
  };
}
