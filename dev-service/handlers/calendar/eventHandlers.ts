/*
 * Saves, cancels, deletes, answers, tags and imports calendar events, and sets their reminders.
 * Handlers made by `calendarHandler` get the store check and a transaction around them; those made
 * by plain `handler` get neither and rely on the permission passed to the calendar lookup. A
 * lookup comes before each change to an existing event, and personal changes go through a stricter
 * ownership check. Tags and reminders are changed on the loaded event and last only once
 * `writeEvent` has stored it.
 */
import { CalendarFolderPermission, CalendarReplyEventActionType } from 'corvane-interface';
import { z } from 'zod';
import { toEventId } from '../../calendar/CalendarView.ts';
import { sendImportReport } from '../../calendar/calendarMails.ts';
import { writeEvent } from '../../calendar/eventChanges.ts';
import { eventInput } from '../../calendar/eventInput.ts';
import { parseIcs } from '../../calendar/parseIcs.ts';
import { saveEvent } from '../../calendar/saveEvent.ts';
import { cancelInstance, deleteInstance, recordReply } from '../../calendar/scheduling.ts';
import { displayNameOf } from '../../calendar/wireRecords.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { type Call, flag, type Handlers, handler, jsonText } from '../Handler.ts';
import { findTag } from '../tagHandlers.ts';
import { calendarHandler, opTarget } from './calendarStore.ts';

const { CalendarReadOnly, CalendarReadWrite } = CalendarFolderPermission;

const gatewayEvent = { calendarId: z.string(), eventId: z.string() };
const cancellation = z.object({ id: z.string(), method: z.literal('CANCEL') });
/**
 * The tuple demands exactly one entry, so `required[0]` is there to read once parsing has passed.
 */
const response = z.object({
  id: z.string(),
  method: z.literal('REPLY'),
  required: z.tuple([z.object({ partStat: z.enum(CalendarReplyEventActionType) })]),
});

/** Responses, tags and reminders are personal, so write access to a calendar isn't enough. */
export function requireOwnEvent({ mailbox: { calendar } }: Call, id: string, folderId?: string) {
  const found = calendar.requireEvent(id, CalendarReadWrite);
  // Write access may extend to calendars of others, so the owner is compared as well. The folder
  // is compared only when one is given; a reply names none.
  if (found.event.owner !== calendar.viewer || (folderId && folderId !== found.event.folderId)) {
    throw new ServiceRefusal('calendar.accessDenied', 'This event is not in your calendar.');
  }
  return found;
}

/** The calendar's share of `MMSSaveMimeItem`. */
export const replyToEvent = calendarHandler(
  { itemData: jsonText(response), parameters: jsonText(z.object({ needNotify: flag })) },
  ({ itemData: { id, required }, parameters: { needNotify: sendMail } }, call) => {
    recordReply(call, requireOwnEvent(call, id), { reply: required[0].partStat, sendMail });
    return { data: { id } };
  },
);

export const eventHandlers: Handlers = {
  CalendarSaveCalendarEvent: calendarHandler(
    {
      itemData: jsonText(z.unknown()),
      parameters: jsonText(z.object({ needNotify: flag, cancelOnly: flag.optional() })),
    },
    ({ itemData, parameters }, call) => {
      // `cancelOnly` decides which schema fits, so `itemData` stays unknown until here: a
      // cancellation needs just an id and a method, a save the full event input.
      if (!parameters.cancelOnly) {
        return { data: saveEvent(call, eventInput.parse(itemData), parameters) };
      }
      const { calendar } = call.mailbox;
      const { id } = cancellation.parse(itemData);
      const found = calendar.requireEvent(id, CalendarReadWrite);
      cancelInstance(call, found);
      return { data: { id, primaryId: toEventId(calendar.viewer, found.event) } };
    },
  ),

  CalendarDeleteEvents: calendarHandler(
    { op: z.literal('delete_permanent'), opTarget },
    ({ opTarget: { items } }, call) => {
      // The loop runs inside the transaction of `calendarHandler`. An id that is refused ends the
      // whole request rather than being reported by itself.
      for (const id of items) {
        deleteInstance(call, call.mailbox.calendar.requireEvent(id, CalendarReadWrite));
      }
      return {};
    },
  ),

  CalendarConvertLegacyEventId: handler({ eventId: z.string() }, ({ eventId }, { mailbox }) => {
    // Only a leading prefix is removed: `corvane:abc` becomes `abc`, and an id without the prefix
    // stays as it is.
    const id = eventId.replace(/^corvane:/, '');
    const { folder } = mailbox.calendar.requireEvent(id, CalendarReadOnly);
    return { calendarId: folder.entry.id, eventId: id };
  }),

  CalendarUpdateEventTags: handler(
    { ...gatewayEvent, tagIds: z.array(z.string()) },
    ({ calendarId, eventId, tagIds }, call) => {
      const { event } = requireOwnEvent(call, eventId, calendarId);
      // Only tags that the event doesn't carry yet are looked up, so one it already has can be
      // kept without a lookup.
      for (const id of tagIds) if (!event.own.tagIds.includes(id)) findTag(call.mailbox, id);
      // The new list replaces the old one, so an empty list removes all tags. Repeats are dropped
      // in order: a, b, a becomes a, b.
      event.own.tagIds = [...new Set(tagIds)];
      writeEvent(call, event);
      return {};
    },
  ),

  CalendarUpdateEventReminders: handler(
    { ...gatewayEvent, minutesBeforeStart: z.number().int().min(0) },
    ({ calendarId, eventId, minutesBeforeStart }, call) => {
      const { event, recurrenceId } = requireOwnEvent(call, eventId, calendarId);
      // Reminders are kept per recurrence id, so setting one leaves those stored under other ids
      // of the event alone. A value of 0 means at the start.
      event.own.alarms[recurrenceId] = minutesBeforeStart;
      writeEvent(call, event);
      return {};
    },
  ),

  CalendarImportCalendar: handler(
    { calendarId: z.string(), file: z.instanceof(Blob) },
    async ({ calendarId, file }, call) => {
      const { calendars, mailbox } = call;
      // Access is checked before the file is read and parsed.
      const { place } = mailbox.calendar.requireFolder(calendarId, CalendarReadWrite);
      // The organizer is the owner of the calendar, who may be someone other than the caller when
      // the calendar is shared for writing.
      const organizer = { email: place.owner, displayName: displayNameOf(place.owner) };
      const parsed = parseIcs(await file.text(), place, organizer);
      // Importing again updates an appointment, but never replaces a meeting.
      const events = parsed.events.filter(
        ({ owner, uid }) => calendars.findEvent(owner, uid)?.content.method !== 'REQUEST',
      );
      if (events.length === 0) {
        throw new ServiceRefusal('calendar.invalidFile', 'The file has no event to import.');
      }
      // Plain `handler` opens no transaction, so the writes are grouped here, after the file has
      // been awaited.
      calendars.transaction(() => {
        for (const event of events) writeEvent(call, event);
      });
      // Counts what the parser skipped as well as the meetings filtered out above. With 5 parsed
      // events, 2 of them existing meetings, and 1 skipped, the total is 6, with 3 imported and 3
      // skipped.
      const total = parsed.events.length + parsed.skipped;
      // A single entry that gets this far was imported, since an empty result was refused above,
      // so no report is needed.
      if (total === 1) return {};
      const report = { imported: events.length, skipped: total - events.length };
      sendImportReport(call, mailbox.account.email, report);
      return { asyncNotify: true };
    },
  ),
};
