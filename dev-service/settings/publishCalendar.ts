/*
 * Turns an owner's events into an iCalendar feed. Stored events are expanded into single instances
 * within a fixed range, and each instance becomes a VEVENT of its own, so the text carries no
 * recurrence rules.
 */
import type { CalendarStore } from '../calendar/CalendarStore.ts';
import { listInstances } from '../calendar/occurrences.ts';
import { dayMs, spanOf, toWallMs } from '../calendar/wallClock.ts';

/** The owner's events of the last month and the next year as iCalendar text, with series expanded. */
export async function publishCalendar(calendars: CalendarStore, owner: string): Promise<string> {
  const { default: ICAL } = await import('ical.js');
  const calendar = new ICAL.Component('vcalendar');
  calendar.addPropertyWithValue('version', '2.0');
  calendar.addPropertyWithValue('prodid', '-//Development service//EN');
  const toTime = (ms: number) => ICAL.Time.fromJSDate(new Date(ms), true);
  // Keeps the date alone, as read in UTC; all-day events therefore pass wall-clock milliseconds
  // instead of the instants from spanOf.
  const toDate = (ms: number) => ICAL.Time.fromDateString(new Date(ms).toISOString().slice(0, 10));
  const range = { start: Date.now() - 31 * dayMs, end: Date.now() + 366 * dayMs };

  for (const { event, recurrenceId, content } of calendars
    .eventsOf(owner)
    .flatMap((each) => listInstances(each, range))) {
    const { time, subject, location, status } = content;
    const { start, end } = spanOf(time);
    const entry = new ICAL.Component('vevent');
    // The recurrence id is part of the uid because calendar programs take entries with the same
    // uid for one event.
    const properties = {
      uid: `${event.uid}${recurrenceId}`,
      dtstamp: toTime(Date.now()),
      dtstart: time.allDay ? toDate(toWallMs(time.start)) : toTime(start),
      dtend: time.allDay ? toDate(toWallMs(time.end)) : toTime(end),
      summary: subject,
      location,
      status,
    };
    for (const [name, value] of Object.entries(properties)) entry.addPropertyWithValue(name, value);
    calendar.addSubcomponent(entry);
  }
  return calendar.toString();
}
