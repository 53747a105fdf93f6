import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ScheduleItem } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';

export async function getCalendarFreeBusyV2(
  { requestClient }: SdkDeps,
  query: { participantEmail: string; startTimestamp: number; endTimestamp: number },
): Promise<EitherResult<{ scheduleItems: ScheduleItem[] }>> {
  const { participantEmail } = query;
  const response = await requestClient.request('CalendarGetSchedule', {
    schedules: [participantEmail],
    startTime: new Date(query.startTimestamp).toISOString(),
    endTime: new Date(query.endTimestamp).toISOString(),
  });
  if (response.isErr()) return response;
  const { scheduleInformations = [] } = response.value;
  const schedule = scheduleInformations.find(({ scheduleId }) => scheduleId === participantEmail);
  if (!schedule) {
    const code = GlobalErrCode.CALENDAR_GET_SCHEDULE_INFO_NOT_FOUND;
    return err({ code, reason: 'Schedule information not found' });
  }
  if (schedule.error !== 'ok') {
    const code = GlobalErrCode.CALENDAR_GET_SCHEDULE_ERROR;
    return err({ code, reason: schedule.error || 'Unknown error' });
  }
  return ok({ scheduleItems: schedule.scheduleItems ?? [] });
}
