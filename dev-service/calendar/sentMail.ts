/*
 * Applies the effect of a sent mail to the calendar event it refers to. The event is looked up in
 * the sender's calendar, and everything stops if it is missing, cancelled or owned by someone
 * else. A reply is recorded for the sender, while a request adds its new recipients to the
 * organizer's master and publishes it.
 */
import { CalendarReplyEventActionType } from 'corvane-interface';
import { personToParticipant } from 'corvane-spec';
import { z } from 'zod';
import type { Mail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { instanceOf } from './occurrences.ts';
import { attendeesOf } from './StoredEvent.ts';
import { changeInstance, publishEvent, recordReply } from './scheduling.ts';

/**
 * Exactly one required attendee is expected, the one who responds. Anything else fails to parse
 * and is ignored.
 */
const reply = z.object({
  required: z.tuple([z.object({ partStat: z.enum(CalendarReplyEventActionType) })]),
});

/** Forwarding an event invites the recipients, and a reply mail counts as a response. */
export function applySentCalendarMail(context: ServiceContext, sender: Mailbox, mail: Mail): void {
  const { calendar } = mail;
  const found = typeof calendar?.id === 'string' && sender.calendar.findEvent(calendar.id);
  if (!calendar || !found || found.event.owner !== sender.account.email) return;
  if (found.content.status === 'CANCELLED') return;

  const response = calendar.method === 'REPLY' && reply.safeParse(calendar.event).data;
  if (response && found.event.master !== found.event.owner) {
    recordReply(context, found, { reply: response.required[0].partStat, sendMail: false });
  }
  const master = context.calendars.findEvent(found.event.master, found.event.uid);
  if (calendar.method !== 'REQUEST' || !master) return;
  // The change goes to the master rather than to the sender's copy, so an attendee who forwards
  // the invitation extends the meeting for everybody.
  const instance = instanceOf(master, found.recurrenceId);
  const { content } = instance;
  const known = [content.organizer, ...attendeesOf(content)].map(({ email }) =>
    email.toLowerCase(),
  );
  // Only To and Cc are considered. People who are already invited are skipped, whatever the case
  // of their address.
  const added = [...mail.to, ...mail.cc]
    .filter(({ email }) => !known.includes(email.toLowerCase()))
    .map(personToParticipant);
  changeInstance(instance, { method: 'REQUEST', optional: [...content.optional, ...added] });
  // Without `mailAbout` no further mails go out; the recipients already have the forwarded one.
  publishEvent(context, master);
}
