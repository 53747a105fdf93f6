/*
 * Saves or removes an event in the store, then tells the users whose calendar list holds its
 * folder. The store is changed first, so a client that reacts to the notice meets the new state.
 * Both writers share one helper that visits the owner and the subscribers.
 */
import type { ServiceContext } from '../ServiceContext.ts';
import { noteCalendarChange } from '../sync/calendarChanges.ts';
import { toEventId } from './CalendarView.ts';
import type { StoredEvent } from './StoredEvent.ts';

/** Pushes a change to the clients of a user whose calendar list holds the folder. */
export function pushCalendarChange(
  { mailboxOf, notices }: ServiceContext,
  email: string,
  change: { folderId: string; eventId?: string },
): void {
  const mailbox = mailboxOf(email);
  if (!mailbox) return;
  // The change is noted before the announcement, which itself doesn't say what changed.
  noteCalendarChange(mailbox, change);
  notices.announce(email, { kind: 'event', name: 'CalendarChanged' });
}

/**
 * The event ID is built anew for each recipient, because it depends on whose calendar shows the
 * event.
 */
function pushEventChange(context: ServiceContext, event: StoredEvent): void {
  const place = { owner: event.owner, id: event.folderId };
  for (const { owner, id } of [place, ...context.calendars.subscriptionsTo(place)]) {
    pushCalendarChange(context, owner, { folderId: id, eventId: toEventId(owner, event) });
  }
}

/**
 * The earlier version is looked up before the save replaces it. After a move, the old folder is
 * told as well as the new one.
 */
export function writeEvent(context: ServiceContext, event: StoredEvent): void {
  const previous = context.calendars.findEvent(event.owner, event.uid);
  context.calendars.saveEvent(event);
  if (previous && previous.folderId !== event.folderId) pushEventChange(context, previous);
  pushEventChange(context, event);
}

export function eraseEvent(context: ServiceContext, event: StoredEvent): void {
  context.calendars.removeEvent(event);
  pushEventChange(context, event);
}
