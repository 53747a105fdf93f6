/*
 * Answers the read-only questions about calendars: events in a range or by keyword, one event's
 * details, the event behind a mail, and who or which room is free. Handlers that list events work
 * on the viewer's calendar view and turn what they find into wire records at the end. Schedules
 * and rooms are looked up in the shared calendar store instead, as they concern other people's
 * time.
 */
import { CalendarFolderPermission, LoadMimeItemStorageTypes } from 'corvane-interface';
import { z } from 'zod';
import { checkRoom, listSchedule } from '../../calendar/availability.ts';
import { allows } from '../../calendar/CalendarView.ts';
import { dateTime, eventTime, zone } from '../../calendar/eventInput.ts';
import { byStart, instanceOf, listInstances } from '../../calendar/occurrences.ts';
import { attendeesOf, createEvent, type StoredEvent } from '../../calendar/StoredEvent.ts';
import { hasCalendar } from '../../calendar/scheduling.ts';
import { dayMs, type Span, spanOf, toInstant } from '../../calendar/wallClock.ts';
import { toRpcEvent, toRpcEventDetail } from '../../calendar/wireRecords.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { findMail } from '../findMails.ts';
import { type Handlers, handler, jsonText, number, storeHandler } from '../Handler.ts';
import { calendarHandler } from './calendarStore.ts';

const { CalendarReadOnly } = CalendarFolderPermission;
/**
 * Bounds a requested range, and is also how far ahead a search looks for a series' next
 * occurrence.
 */
const longestRangeMs = 400 * dayMs;

/**
 * Hands the range back so that it can wrap a literal. An empty range with equal ends passes; a
 * bound that is NaN fails the comparison and is refused.
 */
function checkRange(range: Span): Span {
  if (range.end >= range.start && range.end - range.start <= longestRangeMs) return range;
  throw new ServiceRefusal('calendar.invalidRange', 'The range is reversed or too long.');
}

function matches({ content }: StoredEvent, keywords: string[]): boolean {
  const people = [content.organizer, ...attendeesOf(content)].map((each) => each.displayName);
  // Tags become spaces, not nothing, so "<p>one</p><p>two</p>" does not turn into the single word
  // "onetwo".
  const body = content.body.replace(/<[^>]*>/g, ' ');
  // The line breaks keep a keyword from matching across the end of one field and the start of the
  // next.
  const text = [content.subject, content.location, body, ...people].join('\n').toLowerCase();
  // All keywords must occur, though each may be found in a different field: one in the subject,
  // another in a name.
  return keywords.every((keyword) => text.includes(keyword.toLowerCase()));
}

/** A series is found as its next occurrence. */
function nextInstanceOf(event: StoredEvent) {
  const now = Date.now();
  // An event that is over, or has no occurrence in the next 400 days, yields an empty list and is
  // represented by `instanceOf` instead.
  const upcoming = listInstances(event, { start: now, end: now + longestRangeMs });
  return upcoming.sort(byStart)[0] ?? instanceOf(event);
}

export const queryHandlers: Handlers = {
  CalendarQueryCalendarEventsByDateRange: calendarHandler(
    {
      query: jsonText(
        z.object({
          folderIds: z.array(z.string()),
          start: dateTime,
          end: dateTime,
          timeZone: zone,
        }),
      ),
    },
    ({ query: { folderIds, start, end, timeZone } }, { mailbox: { calendar } }) => {
      // The bounds are wall-clock times in the client's zone, so they become instants before their
      // distance can be checked.
      const range = checkRange({
        start: toInstant(start, timeZone),
        end: toInstant(end, timeZone),
      });
      const found = calendar.listEvents(folderIds, range);
      return { dataList: found.map((each) => toRpcEvent(calendar.viewer, each)) };
    },
  ),

  CalendarQueryCalendarEvents: calendarHandler(
    {
      offset: number.int().min(0),
      length: number.int().min(1).max(100),
      query: jsonText(z.object({ keywords: z.array(z.string()).min(1) })),
    },
    ({ offset, length, query: { keywords } }, { mailbox: { calendar } }) => {
      // Folders the viewer may not read in full are left out before matching, as a hit alone would
      // reveal something of an event's text.
      const found = calendar
        .folders()
        .filter((folder) => allows(folder, CalendarReadOnly))
        .flatMap((folder) =>
          calendar
            .eventsIn(folder)
            .filter((event) => matches(event, keywords))
            .map((event) => ({ ...nextInstanceOf(event), folder })),
        );
      // Read once, so that all comparisons of the sort measure from the same moment.
      const now = Date.now();
      // Nearness counts in both directions: an event that began two hours ago comes before one
      // that begins in three.
      const distance = (each: (typeof found)[number]) =>
        Math.abs(spanOf(each.content.time).start - now);
      // Sorting has to precede the cut, or the pages would not follow one common order. Offset 20
      // with length 10 gives the 21st to the 30th nearest event.
      const page = found.sort((a, b) => distance(a) - distance(b)).slice(offset, offset + length);
      return { dataList: page.map((each) => toRpcEvent(calendar.viewer, each)) };
    },
  ),

  CalendarGetCalendarEventDetail: calendarHandler(
    { itemId: z.string() },
    ({ itemId }, { mailbox: { calendar } }) => ({
      data: toRpcEventDetail(calendar.viewer, calendar.requireEvent(itemId, CalendarReadOnly)),
    }),
  ),

  CalendarGetMailEvent: storeHandler(
    LoadMimeItemStorageTypes.Mail,
    { storageOwner: z.string(), itemId: z.string() },
    ({ storageOwner, itemId }, { mailbox }) => {
      if (storageOwner.toLowerCase() !== mailbox.account.email) {
        throw new ServiceRefusal('mail.accessDenied', 'This mail belongs to someone else.');
      }
      // A mail without a calendar part leaves `uid` undefined, which is answered with empty data
      // and not with a refusal.
      const { uid, recurrenceId } = findMail(mailbox, itemId).calendar?.event ?? {};
      if (typeof uid !== 'string') return { data: {} };
      // One occurrence of a series has an id of its own: uid "u1" with recurrence "r7" gives
      // "u1_r7", while `primaryId` remains "u1".
      const id = recurrenceId ? `${uid}_${recurrenceId}` : uid;
      return { data: { calendar: { id, primaryId: uid } } };
    },
  ),

  CalendarGetSchedule: handler(
    {
      schedules: z.array(z.string()).min(1).max(20),
      startTime: z.iso.datetime(),
      endTime: z.iso.datetime(),
    },
    ({ schedules, startTime, endTime }, call) => {
      const range = checkRange({ start: Date.parse(startTime), end: Date.parse(endTime) });
      // An unknown address fails alone and the others are still answered. The result repeats
      // `scheduleId` as it was sent, since only the lookup uses lower case.
      const scheduleInformations = schedules.map((scheduleId) => {
        const email = scheduleId.toLowerCase();
        if (!hasCalendar(call, email)) return { scheduleId, error: 'No calendar is known.' };
        const scheduleItems = listSchedule(call.calendars, email, range);
        return { scheduleId, error: 'ok', scheduleItems };
      });
      return { scheduleInformations };
    },
  ),

  CalendarCheckMeetingRooms: calendarHandler(
    {
      query: jsonText(
        z.object({ rooms: z.array(z.string()).min(1), time: eventTime, eventId: z.string() }),
      ),
    },
    ({ query: { rooms, time, eventId } }, { calendars, mailbox: { calendar } }) => {
      const { viewer: owner } = calendar;
      // For an event that exists the proposal takes over its uid, so that it stands for the same
      // event; otherwise the given id serves as uid.
      const place = { owner, folderId: '', uid: calendar.findEvent(eventId)?.event.uid ?? eventId };
      const organizer = { email: owner, displayName: '' };
      // The proposal is built only to be compared with each room's bookings and is not saved here.
      const proposal = createEvent(place, { time, organizer }, null);
      return { dataList: rooms.map((room) => checkRoom(calendars, room, proposal)) };
    },
  ),
};
