import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { CalendarFolderPermission, NumericBoolean } from 'corvane-interface';
import type { CalendarDeps } from '../calendarDeps.ts';
import { getCalendarStore } from '../calendarStore.ts';

const refusalCode = GlobalErrCode.CALENDAR_CHANGE_FOLDER_SHARE_TO_PARTIAL_FAILED;

export type ShareError = BasicError & { failedRecipientEmails: readonly string[] };

export type ShareSummaryError = BasicError & {
  successCount: number;
  failedCount: number;
  failedList: string[];
  /** All of them were refused by the service, which would do so again. */
  isRefusal: boolean;
};

/** Grants or changes a permission on a calendar; `Forbidden` withdraws the grant. */
export async function changeFolderShareTo(
  deps: CalendarDeps,
  share: {
    folderId: string;
    recipientEmails: readonly string[];
    permission: CalendarFolderPermission;
  },
): Promise<EitherResult<undefined, ShareError>> {
  const { folderId, recipientEmails, permission } = share;
  const isWithdrawal = permission === CalendarFolderPermission.Forbidden;
  const response = await deps.requestClient.request('CalendarFolderChangeShareTo', {
    ...(await getCalendarStore(deps)),
    shareObject: folderId,
    addresses: JSON.stringify(recipientEmails),
    isClear: NumericBoolean.False,
    isShare: isWithdrawal ? NumericBoolean.False : NumericBoolean.True,
    perm: isWithdrawal ? '' : permission,
  });
  if (response.isErr()) return err({ ...response.value, failedRecipientEmails: recipientEmails });

  await deps.getCalendarFolderRM().reload({ isSilence: true });
  const { failList = [] } = response.value;
  if (failList.length === 0) return ok();
  return err({
    code: refusalCode,
    reason: 'change folder share to partial failed',
    failedRecipientEmails: failList.map(({ email }) => email),
  });
}

/** Applies several permissions at once. A failure has the code of the last one that failed. */
export async function changeFolderShareToPermissions(
  deps: CalendarDeps,
  {
    folderId,
    permEmailsMap,
  }: {
    folderId: string;
    permEmailsMap: Partial<Record<CalendarFolderPermission, readonly string[]>>;
  },
): Promise<EitherResult<undefined, ShareSummaryError>> {
  const entries = Object.entries(permEmailsMap) as [CalendarFolderPermission, readonly string[]][];
  const results = await Promise.all(
    entries
      .filter(([, emails]) => emails.length > 0)
      .map(([permission, recipientEmails]) =>
        changeFolderShareTo(deps, { folderId, recipientEmails, permission }),
      ),
  );
  const failures = results.flatMap((result) => (result.isErr() ? [result.value] : []));
  const last = failures.at(-1);
  if (!last) return ok();
  const failedList = failures.flatMap(({ failedRecipientEmails }) => failedRecipientEmails);
  const total = entries.reduce((sum, [, emails]) => sum + emails.length, 0);
  return err({
    code: last.code,
    reason: last.reason,
    successCount: Math.max(total - failedList.length, 0),
    failedCount: failedList.length,
    failedList,
    isRefusal: failures.every(({ code }) => code === refusalCode),
  });
}
