import { type EitherResult, ok } from 'corvane-err-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { AttachmentPayload } from '../../mail/compose/attachments/mailAttachment.ts';
import { fetchCalendarEventDetailByEventId } from '../detail/fetchEvent.ts';
import { toEditedFields } from './beforeCanEdit.ts';
import { type EventBackup, fromStoredEventData } from './eventBackup.ts';
import { describeFile, hasAllChanges } from './mergeEventChanges.ts';
import { isUidSaved } from './saveEvent.ts';

/**
 * Whether the service has saved all of a backup whose editor ended before the response. Another save
 * would invite everybody again.
 */
export async function isBackupSaved(
  deps: SdkDeps,
  { id: uid, event }: Pick<EventBackup, 'id' | 'event'>,
): Promise<EitherResult<boolean>> {
  const { sent, target, opened, attachments } = event;
  if (sent !== 'this') return ok(false);
  const eventData = fromStoredEventData(event.eventData);
  if (!target) return isUidSaved(deps, { uid, eventData });
  const describe = (files: readonly AttachmentPayload[]) => files.map(describeFile).join();
  // The service gives new files other ids.
  if (!opened || describe(attachments) !== describe(opened.attachments)) return ok(false);
  const detail = await fetchCalendarEventDetailByEventId(deps, target.eventId ?? target.primaryId);
  return detail.applyOnOk((saved) => {
    const openedData = fromStoredEventData(opened.eventData);
    const latest = { ...openedData, ...toEditedFields(saved, opened.userZone) };
    return hasAllChanges({ edited: eventData, opened: openedData, latest });
  });
}

/** The same for an item of a list, which lacks a part of the event. */
export async function isLocalEventSaved(deps: SdkDeps, id: string): Promise<EitherResult<boolean>> {
  const backup = await (await deps.getEventBackupStorage()).get(id);
  return backup.isErr() ? backup : isBackupSaved(deps, backup.value);
}
