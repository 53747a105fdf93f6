import type { BasicError } from 'corvane-err-utils';
import type { CalendarFreeBusyPeriodType } from 'corvane-interface';
import { emailKey } from 'corvane-spec';
import { useCallback } from 'react';
import { useAsyncResult, useCoreSDK } from '#web/hooks/index.ts';
import { type MovedEvent, withoutMovedEvent } from './movedEvent.ts';
import { convertScheduleItemsToPeriods, type TimeConfig } from './periods.ts';

export function useCalendarFreeBusy({
  participantEmail,
  timeConfig: { start, intervalMS, intervalCount },
  movedEvent,
}: {
  participantEmail: string;
  timeConfig: TimeConfig;
  movedEvent?: MovedEvent;
}): { periods: readonly CalendarFreeBusyPeriodType[]; isLoading: boolean; error?: BasicError } {
  const { calendarSDK } = useCoreSDK();
  const load = useCallback(async () => {
    const end = start + intervalMS * intervalCount;
    const schedule = await calendarSDK.getCalendarFreeBusyV2({
      participantEmail,
      startTimestamp: start,
      endTimestamp: end,
    });
    return schedule.applyOnOk(({ scheduleItems }) => {
      const items = movedEvent?.emails.has(emailKey(participantEmail))
        ? withoutMovedEvent(scheduleItems, movedEvent.saved, { start, end })
        : scheduleItems;
      return convertScheduleItemsToPeriods(items, start, intervalMS, intervalCount);
    });
  }, [calendarSDK, participantEmail, start, intervalMS, intervalCount, movedEvent]);
  const { data: periods = [], isLoading, error } = useAsyncResult(load);
  return { periods, isLoading, error };
}
