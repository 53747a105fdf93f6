/*
 * Writes the mails that calendar actions cause: invitations, updates, cancellations, replies,
 * shares and import reports. Each sender composes its own fields and hands them to `deliver`,
 * which adds the defaults and passes the mail to the post office. Meeting and reply mails also
 * carry a calendar part built by `toMailCalendar`. Before an update or a cancellation goes out,
 * the recipient's earlier invitations are marked as outdated.
 */
import { randomUUID } from 'node:crypto';
import type { CalendarReplyEventActionType } from 'corvane-interface';
import { domainOf, participantToPerson } from 'corvane-spec';
import { encode } from 'html-entities';
import { SystemFolder } from '../mailbox/folders.ts';
import type { NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { postmaster } from '../sample/people.ts';
import { actionMailHeader } from '../wire/actionMailHeader.ts';
import type { StoredFolder } from './CalendarStore.ts';
import { toEventId } from './CalendarView.ts';
import type { EventInstance } from './StoredEvent.ts';
import { describeMeeting, displayNameOf } from './wireRecords.ts';

const replyPrefixes = {
  ACCEPTED: 'Accepted',
  TENTATIVE: 'Tentative',
  DECLINED: 'Declined',
  'NEEDS-ACTION': 'No response',
};

function deliver(
  { mailboxOf, postOffice }: ServiceContext,
  email: string,
  mail: Pick<NewMail, 'from' | 'subject' | 'body'> & Partial<NewMail>,
): void {
  const mailbox = mailboxOf(email);
  // Rooms and staff can have a calendar without a mailbox; for them there is nothing to deliver.
  if (!mailbox) return;
  // The fields of `mail` come last and replace these defaults as a whole. A meeting mail thus
  // lists all required attendees in `to`, and given `headers` aren't merged with the one here.
  postOffice.receive(mailbox, {
    headers: { 'auto-submitted': 'auto-generated' },
    to: [{ email, name: mailbox.account.displayName }],
    cc: [],
    bcc: [],
    attachments: [],
    folderId: SystemFolder.Inbox,
    date: Date.now(),
    isHtml: true,
    messageId: `<${randomUUID()}@${domainOf(mail.from.email)}>`,
    ...mail,
  });
}

export function toMailCalendar(instance: EventInstance, method: 'REQUEST' | 'CANCEL' | 'REPLY') {
  const { event, recurrenceId } = instance;
  // The owner is passed as the viewer as well, so the id has no shared prefix and suits the
  // calendar that holds this copy.
  return {
    id: toEventId(event.owner, event, recurrenceId),
    method,
    cancel: method === 'CANCEL',
    clientExtraInfo: { calLatest: true },
    event: describeMeeting(instance),
  };
}

/** A mail about a series supersedes those about its occurrences as well. */
function supersedeInvitations({ mails }: Mailbox, { event, content, recurrenceId }: EventInstance) {
  for (const mail of mails.list({ from: [content.organizer.email] })) {
    const { calendar } = mail;
    // Also skips the organizer's mails that have no calendar part, as their `uid` is undefined.
    if (calendar?.event.uid !== event.uid) continue;
    // For a whole event `recurrenceId` is empty, so this test is passed over and each mail with
    // the same `uid` is marked. For one occurrence, mails about the series or other occurrences
    // stay current.
    if (recurrenceId && calendar.event.recurrenceId !== recurrenceId) continue;
    // The mail stays in the mailbox with its details; just its `calLatest` flag changes.
    mails.changeContent(mail, { calendar: { ...calendar, clientExtraInfo: { calLatest: false } } });
  }
}

export function sendMeetingMail(
  context: ServiceContext,
  email: string,
  instance: EventInstance,
  kind: 'Invitation' | 'Updated invitation' | 'Cancelled',
): void {
  const mailbox = context.mailboxOf(email);
  if (!mailbox) return;
  const { content } = instance;
  const isCancelled = kind === 'Cancelled';
  // Has to happen before the delivery. The new mail has the same organizer and `uid`, so
  // afterwards it could be marked as outdated itself.
  if (kind !== 'Invitation') supersedeInvitations(mailbox, instance);
  deliver(context, email, {
    from: participantToPerson(content.organizer),
    sender: content.sender && participantToPerson(content.sender),
    to: content.required.map(participantToPerson),
    cc: content.optional.map(participantToPerson),
    subject: `${kind}: ${content.subject}`,
    body: content.body,
    isHtml: content.html,
    attachments: isCancelled ? [] : content.attachments,
    calendar: toMailCalendar(instance, isCancelled ? 'CANCEL' : 'REQUEST'),
  });
}

export function sendReplyMail(
  context: ServiceContext,
  instance: EventInstance,
  reply: CalendarReplyEventActionType,
): void {
  // The instance is the attendee's own copy: its owner is the one who answers, and `master` is
  // where the answer goes.
  const { owner: email, master } = instance.event;
  const name = displayNameOf(email);
  const prefix = replyPrefixes[reply];
  deliver(context, master, {
    from: { email, name },
    subject: `${prefix}: ${instance.content.subject}`,
    body: `<p>${encode(name)} has responded to your invitation: ${prefix.toLowerCase()}.</p>`,
    calendar: toMailCalendar(instance, 'REPLY'),
  });
}

export function sendShareMail(context: ServiceContext, email: string, folder: StoredFolder): void {
  const owner = displayNameOf(folder.owner);
  // Owner and folder id together identify the calendar, so both go into the header and into the
  // button. In the button they are encoded, so that a quotation mark in them can't end the
  // attribute.
  const notice = { type: 'type_calendar_share', owner: folder.owner, folderId: folder.id };
  const button = `<a id="bodyGoAddCalFolder" href="#" _owner="${encode(folder.owner)}" _id="${encode(folder.id)}">Add this calendar</a>`;
  deliver(context, email, {
    from: postmaster,
    subject: `${owner} has shared a calendar with you`,
    headers: actionMailHeader(notice),
    body: `<p>${encode(owner)} has shared the calendar “${encode(folder.name)}” with you.</p><p>${button}</p>`,
  });
}

export function sendImportReport(
  context: ServiceContext,
  email: string,
  { imported, skipped }: { imported: number; skipped: number },
): void {
  deliver(context, email, {
    from: postmaster,
    subject: 'Your calendar import has finished',
    body: `<p>Events imported: ${imported}<br>Events skipped: ${skipped}</p>`,
  });
}
