/*
 * Keeps one meeting consistent across several calendars. The organizer's event is the master, and
 * each attendee with a calendar holds a copy whose `master` names the organizer's account. Changes
 * are made to the master and then go through publishEvent, which works out who is invited to the
 * series and to each changed occurrence, writes the copies and sends mails if asked. Responses
 * take the other way, from an attendee's copy to the master and the remaining copies. Reminders
 * and deleted occurrences live under `own` and stay private to each calendar.
 */
import type { CalendarReplyEventActionType } from 'corvane-interface';
import { DefaultCalendarFolderId } from 'corvane-interface';
import { domainOf } from 'corvane-spec';
import { findByEmail, meetingRooms, staff } from '../directory/directory.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { aliasesOf } from '../settings/senders.ts';
import { sendMeetingMail, sendReplyMail } from './calendarMails.ts';
import { eraseEvent, writeEvent } from './eventChanges.ts';
import { instanceOf } from './occurrences.ts';
import {
  type Attendee,
  attendeesOf,
  createEvent,
  type EventContent,
  type EventInstance,
  type StoredEvent,
  wholeEvent,
} from './StoredEvent.ts';

/**
 * Used when an attendee's copy is first made; later updates leave the attendee's own alarm alone.
 */
const defaultAlarmMinutes = 15;

/**
 * Colleagues and rooms in the directory count even without an open mailbox.
 */
export function hasCalendar({ mailboxOf }: ServiceContext, email: string): boolean {
  return Boolean(mailboxOf(email) ?? findByEmail([...staff, ...meetingRooms], email));
}

/** Calendars belong to accounts, so an alias stands for its account's address. */
export function withoutAlias({ accounts }: ServiceContext, person: Attendee): Attendee {
  // The search ignores the case of the given address, and the person keeps their display name. An
  // address of no account is returned unchanged.
  const address = person.email.toLowerCase();
  const account = accounts.list().find((each) => aliasesOf(each).includes(address));
  return account ? { ...person, email: account.email } : person;
}

/** Everyone whom an event invites, with mail groups resolved to their members. */
function inviteesOf(context: ServiceContext, content: EventContent): Set<string> {
  // Groups are resolved one level deep. Lower-casing merges someone who is invited both directly
  // and through a group.
  const people = attendeesOf(content).flatMap(
    ({ email }): readonly { email: string }[] =>
      context.mailGroups.find(email)?.members ?? [{ email }],
  );
  const organizer = withoutAlias(context, content.organizer);
  return new Set([organizer, ...people].map(({ email }) => email.toLowerCase()));
}

/** The attendee's copy, brought up to date. Whatever they are no longer invited to is cancelled. */
function updateCopy(
  master: StoredEvent,
  copy: StoredEvent,
  invitees: ReadonlyMap<string, Set<string>>,
): StoredEvent {
  const isInvitedTo = (id: string) => invitees.get(id)?.has(copy.owner) ?? false;
  const ids = Object.keys(master.exceptions);
  // Someone removed from every part keeps the content they last had, marked as cancelled, and does
  // not see the newer version.
  if (!isInvitedTo(wholeEvent) && !ids.some(isInvitedTo)) {
    return { ...copy, content: { ...copy.content, status: 'CANCELLED' } };
  }
  // A fresh object is needed here, since marking occurrences as cancelled for one attendee must
  // not reach the master or other copies.
  const exceptions = { ...master.exceptions };
  for (const id of ids.filter((each) => !isInvitedTo(each))) {
    exceptions[id] = { ...exceptions[id], status: 'CANCELLED' };
  }
  const { content, replies, seq, added } = master;
  // `only` limits a copy to certain occurrences. A guest added just to the one on 10 June gets a
  // list with that single id; someone invited to the series gets undefined. Folder, alarms and
  // deletions come from the existing copy.
  const only = isInvitedTo(wholeEvent) ? undefined : ids.filter(isInvitedTo);
  return { ...copy, content, replies, seq, exceptions, added, only };
}

/**
 * Saves the organizer's copy and brings the attendees' calendars in line. With `mailAbout`, those
 * whom that part of the event concerns get a mail. Returns the addresses that can't be invited.
 */
export function publishEvent(
  context: ServiceContext,
  master: StoredEvent,
  { mailAbout }: { mailAbout?: string } = {},
): string[] {
  const { calendars } = context;
  const { uid, owner } = master;
  // This must be read before the master is written, because it is what the mails compare the new
  // version with.
  const previous = calendars.findEvent(owner, uid);
  // Each changed occurrence can have its own attendees, so the invitees are kept per part, with
  // the series under `wholeEvent`.
  const invitees = new Map(
    [wholeEvent, ...Object.keys(master.exceptions)].map((id) => [
      id,
      inviteesOf(context, instanceOf(master, id).content),
    ]),
  );
  const everyone = new Set([...invitees.values()].flatMap((emails) => [...emails]));
  everyone.delete(owner);
  for (const email of everyone) {
    // Rooms accept by themselves, and so does an organizer who is not the calendar's owner. This
    // has to happen before the writes below, since the copies take over the master's responses.
    const isAutomatic =
      findByEmail(meetingRooms, email) || email === master.content.organizer.email.toLowerCase();
    if (isAutomatic)
      master.replies[wholeEvent] = { ...master.replies[wholeEvent], [email]: 'ACCEPTED' };
  }
  writeEvent(context, master);

  const copies = new Map(calendars.copiesOf(master).map((copy) => [copy.owner, copy]));
  const failed: string[] = [];
  for (const email of everyone) {
    if (copies.has(email)) continue;
    // An address fails if it has no calendar here, or if its calendar holds an event with this uid
    // that is not a copy of this one. It is reported only within the owner's domain; other
    // addresses are passed over silently.
    if (!hasCalendar(context, email) || calendars.findEvent(email, uid)) {
      if (domainOf(email) === domainOf(owner)) failed.push(email);
    } else if (master.content.status !== 'CANCELLED') {
      const place = { owner: email, uid, folderId: DefaultCalendarFolderId };
      const copy = createEvent(place, master.content, defaultAlarmMinutes);
      // A newly invited attendee does not get occurrences that the organizer has already deleted.
      // The list is duplicated so that later deletions stay separate.
      copy.own.deleted = [...master.own.deleted];
      // A `master` that differs from `owner` is what marks a copy as an attendee's.
      copies.set(email, { ...copy, master: owner });
    }
  }
  // This includes the copies of people who are no longer invited, which is how theirs become
  // cancelled.
  for (const copy of copies.values()) writeEvent(context, updateCopy(master, copy, invitees));

  if (mailAbout !== undefined) {
    // If the earlier version was not a request, nobody counts as invited before, so everyone gets
    // a first invitation instead of an update.
    const before =
      previous?.content.method === 'REQUEST' ? instanceOf(previous, mailAbout) : undefined;
    mailChange(context, instanceOf(master, mailAbout), before);
  }
  return failed;
}

function mailChange(context: ServiceContext, now: EventInstance, before?: EventInstance): void {
  // An instance that is not confirmed invites nobody, so cancelling a meeting makes everyone drop
  // out.
  const invited = (instance?: EventInstance) =>
    instance?.content.status === 'CONFIRMED'
      ? inviteesOf(context, instance.content)
      : new Set<string>();
  const [is, was] = [invited(now), invited(before)];
  // If the attendees change from A and B to B and C, A is told of a cancellation, B gets an update
  // and C an invitation.
  for (const email of new Set([...is, ...was])) {
    if (email === now.event.master || email === now.content.organizer.email.toLowerCase()) continue;
    // A cancellation describes the version that the person knew, where there is one.
    if (!is.has(email)) sendMeetingMail(context, email, before ?? now, 'Cancelled');
    else sendMeetingMail(context, email, now, was.has(email) ? 'Updated invitation' : 'Invitation');
  }
}

/** Changes a series, or records how one occurrence differs from it. */
export function changeInstance(instance: EventInstance, changes: Partial<EventContent>): void {
  const { event, recurrenceId, content } = instance;
  if (recurrenceId === wholeEvent) {
    event.content = { ...content, ...changes };
    return;
  }
  // Only fields that differ from what the instance shows now are recorded. Changing just the
  // location adds just the location to the differences already stored.
  const differences = Object.entries(changes).filter(
    ([key, value]) => JSON.stringify(value) !== JSON.stringify(content[key as keyof EventContent]),
  );
  event.exceptions[recurrenceId] = {
    ...event.exceptions[recurrenceId],
    ...Object.fromEntries(differences),
  };
}

export function requireOrganizer({ event }: EventInstance): void {
  if (event.master !== event.owner) {
    throw new ServiceRefusal('calendar.notOrganizer', 'Only the organizer can change a meeting.');
  }
}

export function cancelInstance(context: ServiceContext, instance: EventInstance): void {
  requireOrganizer(instance);
  // The status reaches the copies through publishEvent, and the mails follow from the same status.
  changeInstance(instance, { status: 'CANCELLED' });
  instance.event.seq++;
  publishEvent(context, instance.event, { mailAbout: instance.recurrenceId });
}

/** Removes it from one calendar. An organizer's meeting is cancelled for the others. */
export function deleteInstance(context: ServiceContext, instance: EventInstance): void {
  const { event, content, recurrenceId } = instance;
  const isOwnMeeting = event.master === event.owner && content.method === 'REQUEST';
  // The cancellation has to come first: publishing writes the master, so after an erasure it would
  // put the event back.
  if (isOwnMeeting && content.status !== 'CANCELLED') cancelInstance(context, instance);
  if (recurrenceId === wholeEvent) {
    eraseEvent(context, event);
    return;
  }
  // One occurrence is only hidden in this calendar, and the rest of the series stays.
  event.own.deleted.push(recurrenceId);
  writeEvent(context, event);
}

/** A response to a series replaces earlier ones to its occurrences. */
export function recordReply(
  context: ServiceContext,
  instance: EventInstance,
  { reply, sendMail }: { reply: CalendarReplyEventActionType; sendMail: boolean },
): void {
  const { event, content, recurrenceId } = instance;
  if (event.master === event.owner || content.status === 'CANCELLED') {
    throw new ServiceRefusal('calendar.notInvited', 'This event takes no response.');
  }
  const { calendars } = context;
  const master = calendars.findEvent(event.master, event.uid);
  // The copies include that of the person who responds. If the master is gone, the copies are
  // still updated.
  for (const copy of [...(master ? [master] : []), ...calendars.copiesOf(event)]) {
    if (recurrenceId === wholeEvent) {
      // Only this person's responses are removed, from every part of the event, before the new one
      // is set for the series.
      for (const replies of Object.values(copy.replies)) delete replies[event.owner];
    }
    copy.replies[recurrenceId] = { ...copy.replies[recurrenceId], [event.owner]: reply };
    writeEvent(context, copy);
    // The condition holds for one copy, so the organizer gets a single mail, written after the
    // response is recorded there.
    if (sendMail && copy.owner === event.owner) {
      sendReplyMail(context, instanceOf(copy, recurrenceId), reply);
    }
  }
}
