import type { CalendarEventTarget } from 'corvane-core-sdk';
import { succeeded, useApp, useCoreSDK, useReportOutcome, useWhileBusy } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getForwardEventLabels, openEventMailComposeTab } from '#web/modules/compose/index.ts';
import type { CalendarAction } from './calendarAction.ts';

type EventAction = CalendarAction<CalendarEventTarget>;

export function useCancelEventAction({ canCancel = true }: { canCancel?: boolean }): EventAction {
  const { t } = useTranslation();
  const { calendarSDK } = useCoreSDK();
  const report = useReportOutcome();
  const whileBusy = useWhileBusy();
  const title = t('calendar.meeting.cancel');
  const cancel = async (target: CalendarEventTarget) =>
    report(await whileBusy(title, calendarSDK.cancelMeeting(target)), {
      failureKey: 'calendar.meeting.cancel.failed',
    });
  return { title, action: canCancel ? cancel : undefined };
}

export function useDeleteEventAction({
  isMeeting,
  canDelete = true,
}: {
  isMeeting: boolean;
  canDelete?: boolean;
}): EventAction {
  const { t } = useTranslation();
  const { calendarSDK } = useCoreSDK();
  const report = useReportOutcome();
  const whileBusy = useWhileBusy();
  const title = t('calendar.action.delete.event');
  const remove = async (target: CalendarEventTarget) =>
    report(await whileBusy(title, calendarSDK.deleteCalendarEvent(target)), {
      failureKey: isMeeting ? 'calendar.meeting.delete.fail' : 'calendar.appointment.delete.fail',
    });
  return { title, action: canDelete ? remove : undefined };
}

export function useEditEventAction({ canEdit = true }: { canEdit?: boolean }): EventAction {
  const { t } = useTranslation();
  const { openEditEvent } = useApp().calendar;
  async function edit(target: CalendarEventTarget) {
    openEditEvent?.(target);
    return succeeded;
  }
  return { title: t('calendar.action.edit.event'), action: canEdit ? edit : undefined };
}

type ForwardParams = { eventId: string; sequence?: number; useEnglishPrefix?: boolean };

export function useForwardEventAction({
  canForward = true,
}: {
  canForward?: boolean;
}): CalendarAction<ForwardParams> {
  const { t } = useTranslation();
  const { accountId, calendarSDK } = useCoreSDK();
  async function forward({ eventId, sequence, useEnglishPrefix = false }: ForwardParams) {
    const labels = getForwardEventLabels({ t, useEnglishPrefix });
    openEventMailComposeTab({ accountId, eventId, sequence, purpose: 'forward' }, () =>
      calendarSDK.createComposeForwardEventRM({ eventId, labels }),
    );
    return succeeded;
  }
  return { title: t('calendar.forward.meeting'), action: canForward ? forward : undefined };
}
