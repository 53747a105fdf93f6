import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { withoutValue } from '../base/withoutValue.ts';

async function describeTarget({ getUserSettingField }: SdkDeps, items: readonly string[]) {
  return {
    storageOwner: await getUserSettingField('email'),
    storageType: QueryMimeItemsStorageTypes.Calendar,
    opTarget: JSON.stringify({ items }),
  };
}

/** Snoozes a reminder for `suspendTime` seconds. */
export async function suspendCalendarNotify(
  deps: SdkDeps,
  { eventId, suspendTime }: { eventId: string; suspendTime: number },
) {
  const result = await deps.requestClient.request('CalendarNotifySuspendList', {
    ...(await describeTarget(deps, [eventId])),
    op: 'suspend_notify',
    opContext: JSON.stringify({ suspendTime }),
  });
  if (result.isOk()) {
    deps.globalEventBus.emit('CalendarEventUpdate', {
      suspendEventId: [eventId],
      updateEventIds: [eventId],
    });
  }
  return withoutValue(result);
}

export async function clearCalendarNotify(
  deps: SdkDeps,
  { eventIds }: { eventIds: readonly string[] },
) {
  const result = await deps.requestClient.request('CalendarNotifyClearList', {
    ...(await describeTarget(deps, eventIds)),
    op: 'clear_notify',
  });
  if (result.isOk()) {
    deps.globalEventBus.emit('CalendarEventUpdate', { clearNotifyEventIds: eventIds });
  }
  return withoutValue(result);
}
