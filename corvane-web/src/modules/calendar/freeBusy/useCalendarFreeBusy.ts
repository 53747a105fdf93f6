import type { BasicError } from 'corvane-err-utils';
import type { CalendarFreeBusyPeriodType } from 'corvane-interface';
import { useCallback } from 'react';
import { useAsyncResult, useCoreSDK } from '#web/hooks/index.ts';
import { convertScheduleItemsToPeriods, type TimeConfig } from './periods.ts';

export function useCalendarFreeBusy({
  participantEmail,
  timeConfig: { start, intervalMS, intervalCount },
}: {
  participantEmail: string;
  timeConfig: TimeConfig;
}): { periods: readonly CalendarFreeBusyPeriodType[]; isLoading: boolean; error?: BasicError } {
  const { calendarSDK } = useCoreSDK();
  const load = useCallback(async () => {
    const schedule = await calendarSDK.getCalendarFreeBusyV2({
      participantEmail,
      startTimestamp: start,
      endTimestamp: start + intervalMS * intervalCount,
    });
    return schedule.applyOnOk(({ scheduleItems }) =>
      convertScheduleItemsToPeriods(scheduleItems, start, intervalMS, intervalCount),
    );
  }, [calendarSDK, participantEmail, start, intervalMS, intervalCount]);
  const { data: periods = [], isLoading, error } = useAsyncResult(load);
  return { periods, isLoading, error };
}
