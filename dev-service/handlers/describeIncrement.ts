/*
 * Condenses the entries of a mailbox's change log after a given position into sets of new, updated
 * and removed mails, with the folders and sessions they touch. The log tells what happened, but
 * each mail is looked up as it is now, so the present state decides.
 */
import { ChangeAction } from '../mailbox/ChangeLog.ts';
import { parseMailId } from '../mailbox/mailId.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';

/** The changes to a mailbox's mail since a client's last timer refresh. */
export function describeIncrement({ changes, folders, mails }: Mailbox, position: number) {
  const happened = changes.since(position, 'mail').changes;
  const newStableIds: Record<string, { id: string; sessionId: string }[]> = {};
  const updatedStableIds = new Set<string>();
  const removedStableIds = new Set<string>();
  const affectedSessionIds = new Set<string>();

  for (const { action, folderId, objectId } of happened) {
    const place = parseMailId(objectId);
    const mail = place && mails.byId(place.id);
    if (mail) affectedSessionIds.add(mail.sessionId);
    // A mail that was added and then deleted is missing for both entries, so it is reported once
    // as removed and never as new.
    if (place && !mail) removedStableIds.add(`${place.id}`);
    else if (mail && action === ChangeAction.Add && place?.moves === 0) {
      newStableIds[folderId] ??= [];
      newStableIds[folderId].push({ id: `${mail.id}`, sessionId: mail.sessionId });
    } else if (mail) updatedStableIds.add(`${mail.id}`);
  }

  // Both ends of a move can appear here, as the folders come from the log entries and not from
  // where the mails lie now.
  const affected = new Set(happened.map(({ folderId }) => folderId));
  const affectedFolders = folders.list().filter(({ id }) => affected.has(id));
  return {
    affectedFolders: affectedFolders.map(({ id, unread }) => ({ id, unread })),
    newStableIds,
    updatedStableIds: [...updatedStableIds],
    removedStableIds: [...removedStableIds],
    affectedSessionIds: [...affectedSessionIds],
    refreshSignatures: changes.since(position, 'signatures').changes.length > 0 || undefined,
  };
}
