/*
 * Turns the text of an iCalendar file into stored events. Each calendar in the text gets its own
 * zones, its VEVENTs are grouped by UID, and each group becomes one event: a main component gives
 * the content, and the others become exceptions. Times are converted to the wall clock of the
 * event's zone before anything else uses them, because rules and occurrence IDs rest on that
 * clock. A failure within a group skips just that group, while text that can't be split into
 * components makes the whole call throw.
 */
import { randomUUID } from 'node:crypto';
import type { CorvaneDateTime } from 'corvane-utils';
import ICAL from 'ical.js';
import type { FolderPlace } from './CalendarStore.ts';
import { eventTime } from './eventInput.ts';
import { type FindZone, readIcsZones } from './icsZones.ts';
import { occursAt, toRecurrenceId } from './occurrences.ts';
import { type Component, readIcsComponents } from './readIcsComponents.ts';
import { type Attendee, createEvent, type EventContent, type StoredEvent } from './StoredEvent.ts';
import {
  dayMs,
  fromInstant,
  fromWallMs,
  localZone,
  toInstant,
  toWallMs,
  type Zone,
} from './wallClock.ts';

type Time = InstanceType<typeof ICAL.Time>;
type Recur = InstanceType<typeof ICAL.Recur>;

/**
 * The position is the weekday number, with Sunday as 0.
 */
const dayCodes = ['SU', 'MO', 'TU', 'WE', 'TH', 'FR', 'SA'];
/**
 * A rule with another part, such as BYHOUR, is refused, since leaving the part out would yield
 * wrong dates.
 */
const supportedRuleParts = ['BYDAY', 'BYMONTHDAY', 'BYMONTH', 'BYSETPOS'];

/** What the times of one event mean. */
interface Clock {
  findZone: FindZone;
  /** The zone whose days and hours the event follows. */
  zone: Zone;
  /** For an all-day event, the zone in which its file counts the days. */
  dayZone: Zone;
}

/**
 * The result is undefined if the property, its TZID or the zone itself is unknown.
 */
function namedZone(component: Component, name: string, findZone: FindZone): Zone | undefined {
  const id = component.getFirstProperty(name)?.getFirstParameter('tzid');
  return id ? findZone(id) : undefined;
}

/** Reads a time that is written in zone `from`, as the clocks of zone `to` show it. */
function readTime(time: Time, from: Zone | undefined, to: Zone): CorvaneDateTime {
  const { year: y, month: m, day: d, hour: hr, minute: min, second: sec } = time;
  const written = { y, m, d, hr, min, sec };
  // Dates have no zone to convert from, and a time already in the target zone keeps its reading.
  if (time.isDate || from?.id === to.id) return written;
  if (from) return fromInstant(toInstant(written, from), to);
  // Without a known source zone, just UTC times denote an instant; others are taken as the
  // target's own clock.
  const isFloating = time.zone !== ICAL.Timezone.utcTimezone;
  return isFloating ? written : fromInstant(time.toUnixTime() * 1000, to);
}

/**
 * The second remainder keeps times before 1970 positive: -1 hour becomes 23 hours.
 */
const timeOfDay = (wallMs: number) => ((wallMs % dayMs) + dayMs) % dayMs;

/** The last day on which an occurrence may still start; rules keep no time of day. */
function readUntil(until: Time, start: CorvaneDateTime, allDay: boolean, clock: Clock) {
  const end = toWallMs(readTime(until, undefined, allDay ? clock.dayZone : clock.zone));
  // With a start at 16:15, an end of 16:14:59 on 4 February excludes that day. As the time of day
  // gets lost, the end must step back to 3 February.
  const isTooEarly = !until.isDate && timeOfDay(end) < timeOfDay(toWallMs(start));
  return fromWallMs(isTooEarly ? end - dayMs : end);
}

function readRule(rule: Recur, start: CorvaneDateTime, allDay: boolean, clock: Clock) {
  const { freq, interval, wkst, count, until, parts } = rule;
  if (Object.keys(parts).some((part) => !supportedRuleParts.includes(part))) {
    throw new Error('The rule has an unsupported part.');
  }
  // The library numbers Sunday as 1, hence `wkst - 1`. "2TH" becomes weekday 4 with number 2, and
  // plain "TH" gets number 0, which stands for each Thursday. An unknown code gives weekday -1,
  // which the schema rejects.
  return {
    freq,
    interval,
    weekStart: wkst - 1,
    count: count ?? undefined,
    until: until ? readUntil(until, start, allDay, clock) : undefined,
    byWeekdayList: parts.BYDAY?.map((day) => ({
      weekday: dayCodes.indexOf(day.slice(-2)),
      number: Number(day.slice(0, -2)),
    })),
    byMonthDayList: parts.BYMONTHDAY,
    byMonthList: parts.BYMONTH,
    bySetPos: parts.BYSETPOS,
  };
}

function readContent(component: Component, clock: Clock) {
  if (component.hasProperty('x-unreadable')) throw new Error('A part of the event is unreadable.');
  const { startDate, endDate, summary, location, description } = new ICAL.Event(component);
  const { findZone, zone } = clock;
  const startZone = namedZone(component, 'dtstart', findZone);
  // An end that is worked out from a DURATION follows the zone of the start.
  const endZone = component.hasProperty('dtend')
    ? namedZone(component, 'dtend', findZone)
    : startZone;
  const allDay = startDate.isDate;
  const start = readTime(startDate, startZone, zone);
  const end = readTime(endDate, endZone, zone);
  // Some programs end a day on the day itself.
  const isEndless = allDay && toWallMs(end) <= toWallMs(start);
  // Extra dates without a rule get a daily rule with a count of 1, which yields the first day and
  // nothing more.
  const rule = component.getFirstPropertyValue('rrule');
  const recurrenceRule =
    rule instanceof ICAL.Recur
      ? readRule(rule, start, allDay, clock)
      : // Extra dates need a series, too.
        component.hasProperty('rdate') && { freq: 'DAILY', interval: 1, count: 1 };
  // The schema throws here if the end lies more than an hour before the start or a value is out of
  // range.
  const time = eventTime.parse({
    start,
    end: isEndless ? fromWallMs(toWallMs(start) + dayMs) : end,
    allDay,
    timeZone: zone,
    ...(recurrenceRule && { recurrence: true, recurrenceRule }),
  });
  const isCancelled = component.getFirstPropertyValue('status') === 'CANCELLED';
  // The schema keeps just `id` and `offset` of a zone, so the full zone is put back; otherwise
  // clock changes described in the file would be lost.
  return {
    time: { ...time, timeZone: zone },
    subject: summary ?? '',
    location: location ?? '',
    body: description ?? '',
    html: false,
    status: isCancelled ? 'CANCELLED' : 'CONFIRMED',
  } satisfies Partial<EventContent>;
}

/**
 * Gives minutes before the start, from the first alarm: -PT15M is -900 seconds, so 15. An alarm
 * after the start becomes 0, and one at a fixed time, like no alarm, gives null.
 */
function readAlarm(component: Component): number | null {
  const trigger = component.getFirstSubcomponent('valarm')?.getFirstPropertyValue('trigger');
  return trigger instanceof ICAL.Duration ? Math.max(0, -trigger.toSeconds() / 60) : null;
}

/** Reads the occurrences that a property names, by the start that the series gives them. */
function readIds(component: Component, name: string, series: EventContent, clock: Clock): string[] {
  const { allDay, start } = series.time;
  const from = namedZone(component, name, clock.findZone);
  return component
    .getAllProperties(name)
    .flatMap((property): unknown[] => property.getValues())
    .map((value) => (value instanceof ICAL.Period ? value.start : value))
    .filter((value) => value instanceof ICAL.Time)
    .map((time) => {
      // For an all-day series, a time with a known zone keeps its written day, and a UTC time is
      // moved to `dayZone` first.
      const wallMs = toWallMs(readTime(time, from, allDay ? (from ?? clock.dayZone) : clock.zone));
      if (allDay) return toRecurrenceId(wallMs - timeOfDay(wallMs));
      // A bare date in a timed series takes the series' time of day: 20240715 with a start at
      // 08:00 means 20240715T080000.
      return toRecurrenceId(time.isDate ? wallMs + timeOfDay(toWallMs(start)) : wallMs);
    });
}

/** The first occurrence and the extra dates take place, whether or not the rule yields them. */
function addOccurrences(event: StoredEvent, extraIds: string[]): void {
  const { time } = event.content;
  const rule = time.recurrenceRule;
  if (!rule) return;
  const first = toRecurrenceId(toWallMs(time.start));
  // This has to be known before `added` is set, because `occursAt` also accepts added IDs.
  const isFirstOffRule = !occursAt(event, first);
  const ids = [first, ...extraIds].filter((id) => !occursAt(event, id));
  if (ids.length > 0) event.added = ids;
  // The first occurrence counts.
  if (isFirstOffRule && rule.computedCount) rule.computedCount -= 1;
}

/**
 * Numbers are compared, not text, so version 10 follows version 2. A missing sequence counts as 0.
 */
const sequenceOf = (component: Component) =>
  Number(component.getFirstPropertyValue('sequence')) || 0;

function readEvent(
  components: Component[],
  place: Pick<StoredEvent, 'owner' | 'folderId' | 'uid'>,
  organizer: Attendee,
  { findZone, onlyZone }: ReturnType<typeof readIcsZones>,
): StoredEvent {
  // A file can hold several versions of an event, of which the latest counts.
  const group = components.toSorted((a, b) => sequenceOf(a) - sequenceOf(b));
  // The sort is stable, so of two versions with equal sequence the later one in the file wins. A
  // group that holds just an occurrence uses that as its main component.
  const main = group.findLast((each) => !each.hasProperty('recurrence-id')) ?? group.at(-1);
  if (!main) throw new Error('There is no event.');
  // A start without a known zone is in UTC if marked so, and otherwise follows the local zone.
  const isUtc = new ICAL.Event(main).startDate?.zone === ICAL.Timezone.utcTimezone;
  const zone =
    namedZone(main, 'dtstart', findZone) ?? (isUtc ? { id: 'UTC', offset: 0 } : localZone());
  const clock = { findZone, zone, dayZone: onlyZone ?? zone };
  const event = createEvent(place, { ...readContent(main, clock), organizer }, readAlarm(main));
  addOccurrences(event, readIds(main, 'rdate', event.content, clock));
  event.own.deleted = readIds(main, 'exdate', event.content, clock);
  // Going in order of sequence lets a newer exception overwrite an older one. Outdated versions of
  // the series have no `recurrence-id`, so they yield no ID and are ignored.
  for (const exception of group.filter((each) => each !== main)) {
    const [id] = readIds(exception, 'recurrence-id', event.content, clock);
    if (id) event.exceptions[id] = readContent(exception, clock);
  }
  return event;
}

/** Occurrences whose series is not in the file are events of their own. */
function splitWithoutSeries(uid: string, group: Component[]): [string, Component[]][] {
  const hasSeries = group.some((each) => !each.hasProperty('recurrence-id'));
  if (hasSeries || group.length === 1) return [[uid, group]];
  // The UID gets the original start as a suffix, such as "a-20230720T130000Z", to keep the events
  // apart.
  return group.map((each) => {
    const id = String(each.getFirstPropertyValue('recurrence-id')).replace(/\W/g, '');
    return [`${uid}-${id}`, [each]];
  });
}

/** Reads the events of an iCalendar file as appointments, and counts those it cannot read. */
export function parseIcs(text: string, folder: FolderPlace, organizer: Attendee) {
  const events: StoredEvent[] = [];
  let skipped = 0;
  for (const calendar of readIcsComponents(text)) {
    const zones = readIcsZones(calendar);
    // A component without a UID gets a random one, so that it isn't merged with others that lack
    // it.
    const byUid = Map.groupBy(calendar.getAllSubcomponents('vevent'), (component) =>
      String(component.getFirstPropertyValue('uid') ?? randomUUID()),
    );
    for (const [uid, group] of [...byUid].flatMap((entry) => splitWithoutSeries(...entry))) {
      try {
        const place = { owner: folder.owner, folderId: folder.id, uid };
        events.push(readEvent(group, place, organizer, zones));
      } catch {
        // A group counts once, however many components it has, and one bad exception skips its
        // whole series.
        skipped++;
      }
    }
  }
  return { events, skipped };
}
