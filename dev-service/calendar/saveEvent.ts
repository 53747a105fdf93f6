/*
 * Turns a submitted event into a stored one and spreads it to the people it concerns. The input is
 * first matched to an existing event by id or uid and checked against it. Then the new content is
 * put together and the rooms are tested against a proposal built from it. The stored event is
 * changed in place after all of that, so a refusal up to there leaves the event as it was. At the
 * end publishEvent writes the result, updates the attendees' calendars and returns the addresses
 * that could not be invited.
 */
import { randomUUID } from 'node:crypto';
import { CalendarFolderPermission } from 'corvane-interface';
import type { RpcEventTime } from 'corvane-request-routes';
import { checkBigAttachments, toPublicLink } from '../compose/bigAttachments.ts';
import { checkSender } from '../compose/checkSender.ts';
import { takeAttachments } from '../compose/takeAttachments.ts';
import type { Call } from '../handlers/Handler.ts';
import { getPictureType } from '../preview/pictureTypes.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { readSenders } from '../settings/senders.ts';
import { checkRoom } from './availability.ts';
import { type OpenEvent, type OpenFolder, toEventId } from './CalendarView.ts';
import type { EventInput } from './eventInput.ts';
import { instanceOf, occursAt, toRecurrenceId } from './occurrences.ts';
import { alarmOf } from './reminders.ts';
import {
  type Attendee,
  createEvent,
  type EventInstance,
  type StoredEvent,
  wholeEvent,
} from './StoredEvent.ts';
import { changeInstance, publishEvent, requireOrganizer, withoutAlias } from './scheduling.ts';
import { spanOf, toWallMs } from './wallClock.ts';
import { displayNameOf } from './wireRecords.ts';

const { CalendarReadWrite } = CalendarFolderPermission;

function resolveOrganizer(call: Call, input: EventInput, folder: OpenFolder, saved?: OpenEvent) {
  const { owner: email } = folder.place;
  // A new event starts with the folder's owner as organizer; a saved one keeps the organizer it
  // has unless the input names another.
  const current: Attendee = saved?.content.organizer ?? {
    email,
    displayName: displayNameOf(email),
  };
  // In a colleague's calendar, the colleague organizes.
  const organizer = (!folder.entry.source && input.organizer) || current;
  // With the organizer unchanged, the sender check is skipped and the saved `sender` is carried
  // over, as leaving it out would overwrite it with nothing.
  if (organizer.email === current.email) return { organizer, sender: saved?.content.sender };
  const senders = readSenders(call.accounts, call.mailbox);
  const { isOnBehalf } = checkSender(senders, organizer.email, 'calendar');
  // An organizer that may be used only on behalf of someone leaves the folder's owner on record as
  // the actual sender.
  const sender = isOnBehalf ? { email, displayName: displayNameOf(email) } : undefined;
  return { organizer, sender };
}

/** Images become part of the body, so that every attendee's copy shows them. */
function takeFiles({ mailbox, origin }: Call, input: EventInput) {
  checkBigAttachments(mailbox, input.bigAttachList);
  const taken = takeAttachments(mailbox, input, undefined);
  let { body } = taken;
  // Files with a content id are embedded where the body refers to them as `cid:`, and are then
  // left out of the attachment list below. A name without a known picture type is labelled as PNG.
  for (const { contentId, name, fileId } of taken.attachments.filter((file) => file.contentId)) {
    const data = mailbox.files.read(fileId).toString('base64');
    const type = getPictureType(name) ?? 'image/png';
    body = body.replaceAll(`cid:${contentId}`, `data:${type};base64,${data}`);
  }
  return {
    body,
    attachments: taken.attachments
      .filter(({ contentId }) => !contentId)
      .map(({ id, name, size, fileId }) => ({ id, name, size, fileId })),
    bigAttachList: input.bigAttachList.map((file) => toPublicLink(mailbox, file, origin)),
  };
}

/** Equal for two ways of writing the same times, wherever a series ends. */
function describeSchedule(time: RpcEventTime): string {
  const { allDay, timeZone, recurrenceRule: rule } = time;
  // The end of the series is missing here because describeEnd compares it separately. Weekdays are
  // sorted, so Monday and Wednesday equal Wednesday and Monday, and one without a number counts as
  // 0. The start of the week matters only from an interval of 2: it decides which weeks are
  // skipped, and with an interval of 1 none are.
  const days = rule && [
    ...[timeZone.id, rule.freq, rule.interval],
    ...[rule.byMonthList, rule.byMonthdayList, rule.bySetPos],
    rule.interval > 1 && rule.weekStart,
    rule.byWeekdayList?.map(({ weekday, number = 0 }) => `${number}:${weekday}`).sort(),
  ];
  // The span is in instants, so a single event that is merely written in another zone compares as
  // equal. For a series the zone's id counts as well, because later occurrences may shift
  // differently.
  return JSON.stringify([spanOf(time), allDay, days]);
}

/** A new time needs new responses, and a series' changed occurrences lose their meaning. */
function resetAfterMove({ event, recurrenceId }: EventInstance): void {
  // Responses, changed, added and deleted occurrences all refer to the old times, so they go
  // together.
  if (recurrenceId === wholeEvent) {
    Object.assign(event, { replies: {}, exceptions: {}, added: undefined });
    event.own.deleted = [];
    return;
  }
  // Whoever responded to the series gets an open response for this one occurrence. Their response
  // to the series itself stays.
  const responders = Object.keys(event.replies[wholeEvent] ?? {});
  event.replies[recurrenceId] = Object.fromEntries(
    responders.map((email) => [email, 'NEEDS-ACTION'] as const),
  );
}

/**
 * Without a rule both values are missing, so two single events give the same text.
 */
function describeEnd({ recurrenceRule: rule }: RpcEventTime): string {
  return JSON.stringify([rule?.computedCount, rule?.computedUntil]);
}

/** A series that only ends sooner or later keeps its changed occurrences, up to its new end. */
function dropExceptionsPastEnd(event: StoredEvent): void {
  // The last day counts in full: with an end on 10 June, an added occurrence at 10:00 that day is
  // still below 23:59:59 and stays. The comparison needs ids that sort in order of time. Without
  // `computedUntil` the added occurrences are left alone.
  const { computedUntil: last } = event.content.time.recurrenceRule ?? {};
  if (last) {
    const end = toRecurrenceId(toWallMs({ ...last, hr: 23, min: 59, sec: 59 }));
    event.added = event.added?.filter((id) => id <= end);
  }
  // This tests against the event's current content, so the new time must have been stored before.
  for (const id of Object.keys(event.exceptions)) {
    if (!occursAt(event, id)) delete event.exceptions[id];
  }
}

function checkChange(saved: OpenEvent, input: EventInput, folder: OpenFolder): void {
  requireOrganizer(saved);
  const refuse = (message: string) => new ServiceRefusal('calendar.invalidChange', message);
  if (saved.content.status === 'CANCELLED') throw refuse('This meeting has been cancelled.');
  if (saved.event.owner !== folder.place.owner) {
    throw refuse('An event cannot move to the calendar of someone else.');
  }
  // An occurrence shares the recurrence and the folder of its series, so neither can differ for it
  // alone.
  if (saved.recurrenceId && (input.time.recurrence || saved.event.folderId !== folder.place.id)) {
    throw refuse('Only the whole series can change its recurrence or its calendar.');
  }
}

/** Creates or changes an event, books its rooms and invites its attendees. */
export function saveEvent(call: Call, input: EventInput, { needNotify }: { needNotify: boolean }) {
  const { calendar } = call.mailbox;
  const folder = calendar.requireFolder(input.folderId, CalendarReadWrite);
  const { owner, id: folderId } = folder.place;
  // A uid that is already in the owner's calendar turns a creation into a change of that event, so
  // the same request sent twice does not make two events. An explicit id goes first.
  const uid = input.uid ?? randomUUID();
  const repeated = call.calendars.findEvent(owner, uid);
  const id = input.id ?? (repeated && toEventId(calendar.viewer, repeated));
  const saved = id ? calendar.requireEvent(id, CalendarReadWrite) : undefined;
  if (saved) checkChange(saved, input, folder);

  const { method, subject, location, html, meetingRoom } = input;
  const required = input.required.map((person) => withoutAlias(call, person));
  const optional = input.optional.map((person) => withoutAlias(call, person));
  const { timeZone: savedZone } = saved?.content.time ?? {};
  // If the zone's id is unchanged, the saved zone is used with its own offset and rules, whatever
  // the client sent along.
  const timeZone = savedZone?.id === input.time.timeZone.id ? savedZone : input.time.timeZone;
  // Three outcomes matter below. Moving a series from 10:00 to 11:00 sets `isMoved` and resets
  // responses. Cutting it from ten occurrences to five leaves `isMoved` false but also `keepsTime`
  // false, so only what lies past the end is dropped. Changing just the subject keeps the saved
  // time object.
  const isMoved = !saved || describeSchedule(saved.content.time) !== describeSchedule(input.time);
  const keepsTime = !isMoved && describeEnd(saved.content.time) === describeEnd(input.time);
  const content = {
    method,
    subject,
    location,
    html,
    required,
    optional,
    meetingRoom,
    ...takeFiles(call, input),
    time: keepsTime ? saved.content.time : { ...input.time, timeZone },
    ...resolveOrganizer(call, input, folder, saved),
    newExtend: { ...saved?.content.newExtend, ...input.newExtend },
  };
  // For a new event the proposal becomes the stored event; for an existing one it serves only to
  // test the rooms, under the saved uid.
  const proposal = createEvent({ owner, uid: saved?.event.uid ?? uid, folderId }, content, null);
  const taken = meetingRoom.find(
    ({ email }) => !checkRoom(call.calendars, email, proposal).isValid,
  );
  if (taken) {
    throw new ServiceRefusal('calendar.roomTaken', '{0} cannot be booked.', taken.displayName);
  }

  const instance = saved ?? instanceOf(proposal);
  const { event, recurrenceId } = instance;
  const [alarm] = input.alarmList ?? [];
  // Alarm durations are milliseconds relative to the start, negative before it: -900,000 becomes
  // 15 minutes. An empty list means no alarm, while a missing list leaves the alarm as it is.
  const minutes = alarm ? (0 - alarm.duration) / 60_000 : null;
  // The comparison uses the alarm in effect, so an occurrence that follows its series gets an
  // entry of its own only when the value differs.
  if (input.alarmList && minutes !== alarmOf(instance)) event.own.alarms[recurrenceId] = minutes;
  if (saved) {
    // The order matters: a move clears the old exceptions before the change is recorded, and the
    // check against the new end needs the new content in place.
    if (isMoved) resetAfterMove(saved);
    changeInstance(saved, content);
    if (!keepsTime && recurrenceId === wholeEvent) dropExceptionsPastEnd(event);
    Object.assign(event, { folderId, seq: event.seq + 1 });
  }
  const failRecipients = publishEvent(call, event, needNotify ? { mailAbout: recurrenceId } : {});
  return {
    id: toEventId(calendar.viewer, event, recurrenceId),
    primaryId: toEventId(calendar.viewer, event),
    failRecipients,
  };
}
