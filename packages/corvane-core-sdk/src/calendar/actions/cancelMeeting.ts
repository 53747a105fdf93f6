import { type EitherResult, ok } from 'corvane-err-utils';
import { CalendarEventMethod, NumericBoolean, RpcCalendarEventStatus } from 'corvane-interface';
import { confirmIfLost } from 'corvane-utils';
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
  const id = target.eventId ?? target.primaryId;
  const event = await fetchRpcEvent(deps, id);
  if (event.isErr()) return event;
  // An earlier attempt has told them, if only its response got lost.
  if (event.value.status === RpcCalendarEventStatus.Cancelled) {
    announceEventUpdate(deps, target);
    return ok();
  }
  const store = await getCalendarStore(deps);
  const result = await confirmIfLost<unknown>(
    () =>
      deps.requestClient.request('CalendarSaveCalendarEvent', {
        ...store,
        itemData: JSON.stringify({ ...event.value, method: CalendarEventMethod.Cancel }),
        parameters: JSON.stringify({
          needNotify: NumericBoolean.True,
          cancelOnly: NumericBoolean.True,
        }),
      }),
    async () =>
      (await fetchRpcEvent(deps, id)).applyOnOk(
        ({ status }) => status === RpcCalendarEventStatus.Cancelled || undefined,
      ),
  );
  if (result.isOk()) announceEventUpdate(deps, target);
  return withoutValue(result);
}
