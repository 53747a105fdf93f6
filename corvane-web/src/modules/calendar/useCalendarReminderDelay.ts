import { useCallback } from 'react';
import type { NotifiedEvent } from '#common/bridge/notification.ts';
import { useAccounts, useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { readReminderTimes, writeReminderTimes } from './reminders/reminderTimes.ts';

/** For how many minutes a reminder is snoozed. */
export const NOTIFY_DELAY_TIME = 5;

const dayMs = 24 * 3_600_000;

/** Has the reminder return at its time even if the service never learns of the snooze. */
function rememberSnooze(accountId: string, eventId: string): void {
  const now = Date.now();
  const recent = [...readReminderTimes('snoozed', accountId)].filter(([, at]) => at > now - dayMs);
  writeReminderTimes('snoozed', accountId, new Map([...recent, [eventId, now]]));
}

/** Returns a function that snoozes a reminder in the account that it belongs to. */
export function useCalendarReminderDelay() {
  const { t } = useTranslation();
  const defaultAccountId = useCoreSDK().accountId;
  const { getAccountCoreSdk } = useAccounts();
  const { message } = useUserAgent();
  const showError = useShowError();

  return useCallback(
    async ({ eventId, accountId = defaultAccountId }: NotifiedEvent): Promise<void> => {
      rememberSnooze(accountId, eventId);
      const sdk = await getAccountCoreSdk(accountId);
      const suspended = sdk.isOk()
        ? await sdk.value.noticeSDK.suspendCalendarNotify({
            eventId,
            suspendTime: NOTIFY_DELAY_TIME * 60,
          })
        : sdk;
      if (suspended.isErr()) showError(suspended.value, 'calendar.notification.delay.fail');
      else void message.success(t('calendar.notification.delay.success'));
    },
    [defaultAccountId, getAccountCoreSdk, showError, message, t],
  );
}
