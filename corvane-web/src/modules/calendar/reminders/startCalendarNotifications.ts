import { ok } from 'corvane-err-utils';
import i18next from 'i18next';
import type { CalendarNotification } from '#common/bridge/notification.ts';
import type { AccountDirectory } from '#web/hooks/index.ts';
import { convertDiffTimeToSpecText } from '#web/utils/convertDiffTimeToSpecText.ts';
import { NOTIFY_DELAY_TIME } from '../useCalendarReminderDelay.ts';
import {
  createAccountCalendarNotificationController,
  type StartScheduler,
} from './createAccountCalendarNotificationController.ts';
import { createCalendarDiagnosticReporter, writeCalendarDiagnostic } from './diagnostics.ts';
import { initCalendarNotification, type ReminderCandidate } from './scheduler.ts';

const minuteMs = 60_000;

export function getNotificationContent(candidate: ReminderCandidate): string {
  const { start, notifyTime, allDay, subject, fullDisplayWhen } = candidate;
  // A late reminder says how much time is left, not how much there was meant to be.
  const lateness = Math.max(0, Math.round((Date.now() - notifyTime) / minuteMs) * minuteMs);
  const untilStart = start - notifyTime - lateness;
  const lead =
    allDay && untilStart <= 0
      ? i18next.t('calendar.event.time.allDay')
      : convertDiffTimeToSpecText(untilStart, 'notifyEventAppearTime');
  const when = fullDisplayWhen ? `\n${fullDisplayWhen}` : '';
  return `${lead} | ${subject || i18next.t('misctext.subject.none')}${when}`;
}

/** Shows the reminders of every signed-in account on the desktop. Returns a stop function. */
export function startCalendarNotifications(
  { accountList, getAccountCoreSdk }: AccountDirectory,
  showCalendarNotification: (notification: CalendarNotification) => unknown,
): () => void {
  function doCalendarSystemNotify(id: string, text: string, accountId: string) {
    const accounts = accountList.getValue();
    const isNamed = accounts?.isOk() && accounts.value.length > 1;
    void showCalendarNotification({
      title: i18next.t('calendar.notification.title'),
      actionLabel: i18next.t('calendar.notification.delay.min', { delayTime: NOTIFY_DELAY_TIME }),
      eventId: id,
      body: isNamed ? `${text}\n${accountId}` : text,
      accountId,
    });
  }

  function handleCalendarNotify(candidates: readonly ReminderCandidate[], accountId: string) {
    for (const candidate of candidates) {
      const { id, notifyTime } = candidate;
      console.info(
        `[CalendarNotification] show. eventId: ${id}, notifyTime: ${notifyTime}, accountId: ${accountId}`,
      );
      doCalendarSystemNotify(id, getNotificationContent(candidate), accountId);
    }
  }

  const start: StartScheduler = async (accountId, isActive) => {
    const sdk = await getAccountCoreSdk(accountId);
    if (sdk.isErr()) {
      const warning = `[CalendarNotification] ignore unavailable account: accountId=${accountId}`;
      console.warn(warning, sdk.value);
      return sdk;
    }
    const write = writeCalendarDiagnostic;
    const report = createCalendarDiagnosticReporter({ host: 'desktop', accountId, write });
    report({ stage: 'mode', reason: 'per_account_scheduler' });

    const { getCalendarEventListRM } = sdk.value.calendarSDK;
    const stop = await initCalendarNotification(
      { getCalendarEventListRM, report, accountId },
      (due) => {
        if (isActive()) handleCalendarNotify(due, accountId);
      },
    );
    return ok(stop);
  };

  const calendarNotificationController = createAccountCalendarNotificationController({ start });
  let subscriptions = new Map<string, () => void>();

  function keepAccounts(accountIds: readonly string[]) {
    for (const [id, dispose] of subscriptions) if (!accountIds.includes(id)) dispose();
    subscriptions = new Map(
      accountIds.map((id) => [id, calendarNotificationController.subscribe(id)]),
    );
  }

  function followAccounts() {
    const accounts = accountList.getValue();
    if (accounts?.isOk()) keepAccounts(accounts.value.map(({ accountId }) => accountId));
  }

  const unsubscribe = accountList.subscribe(followAccounts);
  followAccounts();
  return () => {
    unsubscribe();
    keepAccounts([]);
  };
}
