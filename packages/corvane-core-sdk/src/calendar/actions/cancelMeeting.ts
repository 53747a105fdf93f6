import type { EitherResult } from 'corvane-err-utils';
import { CalendarEventMethod, NumericBoolean } from 'corvane-interface';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { getCalendarStore } from '../calendarStore.ts';
import { fetchRpcEvent } from '../detail/fetchEvent.ts';
import type { CalendarEventTarget } from '../records.ts';
import { announceEventUpdate } from './announceEventUpdate.ts';

/** Tells the attendees. The meeting stays in the calendars, marked as cancelled. */
export async function cancelMeeting(
  deps: SdkDeps,
  target: CalendarEventTarget,
): Promise<EitherResult<undefined>> {
  const event = await fetchRpcEvent(deps, target.eventId ?? target.primaryId);
  if (event.isErr()) return event;
  const result = await deps.requestClient.request('CalendarSaveCalendarEvent', {
    ...(await getCalendarStore(deps)),
    itemData: JSON.stringify({ ...event.value, method: CalendarEventMethod.Cancel }),
    parameters: JSON.stringify({
      needNotify: NumericBoolean.True,
      cancelOnly: NumericBoolean.True,
    }),
  });
  if (result.isOk()) announceEventUpdate(deps, target);
  return withoutValue(result);
}
