import { usePromiseResource } from 'corvane-component';
import type { BasicError, EitherResult } from 'corvane-err-utils';
import type { CalendarFreeBusyPeriodType } from 'corvane-interface';
import { useEffect } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { convertScheduleItemsToPeriods, type TimeConfig } from './periods.ts';

export function useCalendarFreeBusy({
  participantEmail,
  timeConfig: { start, intervalMS, intervalCount },
}: {
  participantEmail: string;
  timeConfig: TimeConfig;
}): { periods: readonly CalendarFreeBusyPeriodType[]; isLoading: boolean; error?: BasicError } {
  const { calendarSDK } = useCoreSDK();
  const { resource, connectPromise } =
    usePromiseResource<EitherResult<CalendarFreeBusyPeriodType[]>>();

  useEffect(() => {
    connectPromise(async () => {
      const schedule = await calendarSDK.getCalendarFreeBusyV2({
        participantEmail,
        startTimestamp: start,
        endTimestamp: start + intervalMS * intervalCount,
      });
      return schedule.applyOnOk(({ scheduleItems }) =>
        convertScheduleItemsToPeriods(scheduleItems, start, intervalMS, intervalCount),
      );
    });
  }, [connectPromise, calendarSDK, participantEmail, start, intervalMS, intervalCount]);

  const result = resource?.data;
  if (!result) return { periods: [], isLoading: true };
  if (result.isErr()) return { periods: [], isLoading: false, error: result.value };
  return { periods: result.value, isLoading: false };
}
