import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { CalendarEventTarget } from '../records.ts';

export function announceEventUpdate(
  { globalEventBus }: Pick<SdkDeps, 'globalEventBus'>,
  target: CalendarEventTarget,
  affectedFolderIds?: readonly string[],
): void {
  globalEventBus.emit('CalendarEventUpdate', {
    ...(affectedFolderIds && { affectedFolderIds }),
    ...(target.primaryId === undefined
      ? { updateEventIds: [target.eventId] }
      : { updatePrimaryEventIds: [target.primaryId] }),
  });
}
