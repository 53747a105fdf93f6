import type { EitherResult } from 'corvane-err-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { withoutValue } from '../../base/withoutValue.ts';
import { getCalendarStore } from '../calendarStore.ts';
import type { CalendarEventTarget } from '../records.ts';

export async function deleteCalendarEvent(
  deps: SdkDeps,
  target: CalendarEventTarget,
): Promise<EitherResult<undefined>> {
  const items = [target.eventId ?? target.primaryId];
  const store = await getCalendarStore(deps);
  const result = await deps.requestClient.request('CalendarDeleteEvents', {
    ...store,
    opTarget: JSON.stringify({ items }),
    op: 'delete_permanent',
  });
  if (result.isOk()) {
    const update = target.primaryId ? { deletePrimaryEventIds: items } : { deleteEventIds: items };
    deps.globalEventBus.emit('CalendarEventUpdate', update);
  }
  return withoutValue(result);
}
