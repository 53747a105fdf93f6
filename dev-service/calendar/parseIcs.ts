import { randomUUID } from 'node:crypto';
import { type CorvaneDateTime, getUtcOffsetMinutes } from 'corvane-utils';
import ICAL from 'ical.js';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { FolderPlace } from './CalendarStore.ts';
import { eventTime } from './eventInput.ts';
import { toRecurrenceId } from './occurrences.ts';
import { type Attendee, createEvent, type EventContent, type StoredEvent } from './StoredEvent.ts';
import { fromInstant, localZone, toInstant, toWallMs, type Zone } from './wallClock.ts';

type Component = InstanceType<typeof ICAL.Component>;
type Time = InstanceType<typeof ICAL.Time>;
type Recur = InstanceType<typeof ICAL.Recur>;

const dayCodes = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA'];
const supportedRuleParts = ['BYDAY', 'BYMONTHDAY', 'BYMONTH', 'BYSETPOS'];

/** The zone that a property names, if the zone database knows it. */
function namedZone(event: Component, property: string): Zone | undefined {
  const id = event.getFirstProperty(property)?.getFirstParameter('tzid');
  const offset = id ? getUtcOffsetMinutes(Date.now(), id) : undefined;
  return id && offset?.isOk() ? { id, offset: offset.value * 60_000 } : undefined;
}

/** Reads a time that is written in zone `from`, or in the zone that the file itself defines. */
function readTime(time: Time, from: Zone | undefined, zone: Zone): CorvaneDateTime {
  const { year: y, month: m, day: d, hour: hr, minute: min, second: sec } = time;
  const written = { y, m, d, hr, min, sec };
  if (time.isDate || from?.id === zone.id) return written;
  if (from) return fromInstant(toInstant(written, from), zone);
  const isFloating = time.zone === ICAL.Timezone.localTimezone;
  return isFloating ? written : fromInstant(time.toUnixTime() * 1000, zone);
}

function readRule({ freq, interval, wkst, count, until, parts }: Recur, zone: Zone) {
  if (Object.keys(parts).some((part) => !supportedRuleParts.includes(part))) {
    throw new Error('The rule has an unsupported part.');
  }
  return {
    ...{ freq, interval, weekStart: wkst - 1, count: count ?? undefined },
    until: until ? readTime(until, undefined, zone) : undefined,
    byWeekdayList: parts.BYDAY?.map((day) => ({
      weekday: dayCodes.indexOf(day.slice(-2)),
      number: Number(day.slice(0, -2)),
    })),
    byMonthDayList: parts.BYMONTHDAY,
    byMonthList: parts.BYMONTH,
    bySetPos: parts.BYSETPOS,
  };
}

function readContent(component: Component, zone: Zone) {
  const { startDate, endDate, summary, location, description } = new ICAL.Event(component);
  const startZone = namedZone(component, 'dtstart');
  const endZone = component.hasProperty('dtend') ? namedZone(component, 'dtend') : startZone;
  const rule = component.getFirstPropertyValue('rrule');
  const time = eventTime.parse({
    start: readTime(startDate, startZone, zone),
    end: readTime(endDate, endZone, zone),
    allDay: startDate.isDate,
    timeZone: zone,
    ...(rule instanceof ICAL.Recur && { recurrence: true, recurrenceRule: readRule(rule, zone) }),
  });
  const isCancelled = component.getFirstPropertyValue('status') === 'CANCELLED';
  return {
    ...{ time, subject: summary ?? '', location: location ?? '' },
    ...{ body: description ?? '', html: false },
    status: isCancelled ? 'CANCELLED' : 'CONFIRMED',
  } satisfies Partial<EventContent>;
}

function readAlarm(component: Component): number | null {
  const trigger = component.getFirstSubcomponent('valarm')?.getFirstPropertyValue('trigger');
  return trigger instanceof ICAL.Duration ? Math.max(0, -trigger.toSeconds() / 60) : null;
}

function readEvent(group: Component[], uid: string, folder: FolderPlace, organizer: Attendee) {
  const main = group.find((each) => !each.hasProperty('recurrence-id')) ?? group[0];
  if (!main) throw new Error('There is no event.');
  const isUtc = new ICAL.Event(main).startDate.zone === ICAL.Timezone.utcTimezone;
  const zone = namedZone(main, 'dtstart') ?? (isUtc ? { id: 'UTC', offset: 0 } : localZone());
  const place = { owner: folder.owner, folderId: folder.id, uid };
  const event = createEvent(place, { ...readContent(main, zone), organizer }, readAlarm(main));
  const readIds = (component: Component, name: string) =>
    component
      .getAllProperties(name)
      .flatMap((property): Time[] => property.getValues())
      .map((time) => toRecurrenceId(toWallMs(readTime(time, namedZone(component, name), zone))));

  event.own.deleted = readIds(main, 'exdate');
  for (const exception of group.filter((each) => each !== main)) {
    const [id] = readIds(exception, 'recurrence-id');
    if (id) event.exceptions[id] = readContent(exception, zone);
  }
  return event;
}

function readComponents(text: string): Component[] {
  try {
    const parsed = ICAL.parse(text);
    // Several calendars in one file come as a list of them.
    const calendars: unknown[][] = typeof parsed[0] === 'string' ? [parsed] : parsed;
    return calendars.flatMap((each) => new ICAL.Component(each).getAllSubcomponents('vevent'));
  } catch {
    throw new ServiceRefusal('calendar.invalidFile', 'This is not an iCalendar file.');
  }
}

/** Reads the events of an iCalendar file as appointments, and counts those it cannot read. */
export function parseIcs(text: string, folder: FolderPlace, organizer: Attendee) {
  const byUid = Map.groupBy(readComponents(text), (component) =>
    String(component.getFirstPropertyValue('uid') ?? randomUUID()),
  );
  const events: StoredEvent[] = [];
  let skipped = 0;
  for (const [uid, group] of byUid) {
    try {
      events.push(readEvent(group, uid, folder, organizer));
    } catch {
      skipped++;
    }
  }
  return { events, skipped };
}
