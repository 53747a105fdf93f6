/*
 * Works out when people and rooms are taken, from the events in their own calendars.
 * `listCommitments` gathers what counts as an engagement in a range; `listSchedule` turns that
 * into free/busy entries, and `checkRoom` compares it with the times of a planned event.
 */
import type { MeetingRoomCheckItem, ScheduleItem } from 'corvane-request-routes';
import { findByEmail, meetingRooms } from '../directory/directory.ts';
import type { CalendarStore } from './CalendarStore.ts';
import { byStart, isSeries, listInstances } from './occurrences.ts';
import { type EventInstance, replyOf, type StoredEvent } from './StoredEvent.ts';
import { dayMs, overlaps, type Span, spanOf } from './wallClock.ts';

/** How far ahead a series is checked against a room's bookings. */
const bookingHorizonMs = 366 * dayMs;

function listCommitments(store: CalendarStore, email: string, range: Span): EventInstance[] {
  return store
    .eventsOf(email)
    .flatMap((event) => listInstances(event, range))
    .filter((each) => each.content.status === 'CONFIRMED' && replyOf(each, email) !== 'DECLINED')
    .sort(byStart);
}

function statusOf(instance: EventInstance): string {
  const { showAs, time } = instance.content;
  // The first rule that fits decides: an explicit `showAs` outranks an open reply, and an open
  // reply outranks the all-day rule.
  if (showAs) return showAs;
  if (replyOf(instance, instance.event.owner) !== 'ACCEPTED') return 'tentative';
  // An all-day entry is usually a note, unless it books a room.
  return time.allDay && !findByEmail(meetingRooms, instance.event.owner) ? 'free' : 'busy';
}

export function listSchedule(store: CalendarStore, email: string, range: Span): ScheduleItem[] {
  const toItem = ({ start, end }: Span, status: string) => ({
    startTime: { time: new Date(start).toISOString() },
    endTime: { time: new Date(end).toISOString() },
    status,
  });
  const commitments = listCommitments(store, email, range);
  // The first item marks the whole range as free, and the commitments follow as exceptions to it.
  // They keep their full times, even where they reach beyond the range.
  return [
    toItem(range, 'free'),
    ...commitments.map((each) => toItem(spanOf(each.content.time), statusOf(each))),
  ];
}

/** Checks a room against an event's times. The event's own bookings don't count. */
export function checkRoom(
  store: CalendarStore,
  email: string,
  event: StoredEvent,
): MeetingRoomCheckItem {
  const room = findByEmail(meetingRooms, email);
  const recipient = { displayEmail: email, displayName: room?.name ?? email };
  if (!room) return { recipient, isValid: false };
  const first = spanOf(event.content.time);
  // A series is checked from now on, since past clashes no longer matter. One that began 30 days
  // ago is compared over the next 366 days, while a single event is compared over its own time
  // alone.
  const start = isSeries(event) ? Math.max(first.start, Date.now()) : first.start;
  const range = isSeries(event) ? { start, end: start + bookingHorizonMs } : first;
  const booked = listCommitments(store, room.email, range)
    .filter((each) => each.event.uid !== event.uid)
    .map((each) => spanOf(each.content.time));
  // The event passed in may differ from the stored one. Occurrences cancelled in the stored copy
  // need no room and can't cause a conflict; for an event not yet saved, nothing is left out.
  const saved = store.findEvent(event.owner, event.uid);
  const conflict = listInstances(event, range)
    .filter(({ recurrenceId: id }) => saved?.exceptions[id]?.status !== 'CANCELLED')
    .map((each) => spanOf(each.content.time))
    .find((wanted) => booked.some((taken) => overlaps(taken, wanted)));
  return { recipient, isValid: !conflict, conflict };
}
