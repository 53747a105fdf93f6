import { type EitherResult, ok } from 'corvane-err-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { fetchCalendarEventDetailByEventId } from '../detail/fetchEvent.ts';
import { type EventBackup, fromStoredEvent } from './eventBackup.ts';
import { findNewEvent } from './saveEvent.ts';
import { isSaveThere, isUnchangedSince } from './unconfirmedSave.ts';

/** Whether the service has all of a backup whose editor ended before the response to its save. */
export async function isBackupSaved(
  deps: SdkDeps,
  { id: uid, event }: Pick<EventBackup, 'id' | 'event'>,
): Promise<EitherResult<boolean>> {
  const { target, opened } = event;
  const save = event.unconfirmedSave && fromStoredEvent(event.unconfirmedSave);
  if (!save || !isUnchangedSince(save, fromStoredEvent(event))) return ok(false);
  if (!target) {
    const created = await findNewEvent(deps, uid, save.eventData);
    return created.applyOnOk((found) => found !== undefined);
  }
  const detail = await fetchCalendarEventDetailByEventId(deps, target.eventId ?? target.primaryId);
  return detail.applyOnOk((latest) => isSaveThere(save, latest, opened && fromStoredEvent(opened)));
}

/** The same for an item of a list, which lacks a part of the event. */
export async function isLocalEventSaved(deps: SdkDeps, id: string): Promise<EitherResult<boolean>> {
  const backup = await (await deps.getEventBackupStorage()).get(id);
  return backup.isErr() ? backup : isBackupSaved(deps, backup.value);
}
