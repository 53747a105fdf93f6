/*
 * Works out which calendar days an event touches. Grouping drops hidden events first, then tests
 * the rest against each requested day, so its cost depends on the days in view and not on how long
 * an event lasts.
 */
import type { Dayjs } from 'dayjs';
import { dates } from 'pall-calendar';
import { toDayKey } from '../time/timeUtils.ts';
import { isNormalEvent, isShowInCalendar } from './eventStatus.ts';
import type { EventInstance, NavCache } from './types.ts';

/** Widens an all-day range to whole days, with an exclusive end. */
export function getTimeByAllDay(startTime: Dayjs, endTime: Dayjs, allDayEvent: boolean) {
  if (!allDayEvent) return { startTime, endTime };
  return { startTime: startTime.startOf('day'), endTime: endTime.add(1, 'day').startOf('day') };
}

export function isMultipleDayEvent({ allDay, start, end }: EventInstance): boolean {
  // The length must be tested first: an event from midnight to midnight 48 hours later ends at the
  // start of a day, and the next test alone would call it a single day.
  if (allDay || dates.diff(start, end, 'hours') > 24) return true;
  return !dates.eq(start, end, 'day') && !dates.eq(end, dates.startOf(end, 'day'));
}

/** The shown events of these days, by "YYYY-MM-DD". An event can last for thousands of years. */
export function getGroupEventMap(
  events: readonly EventInstance[],
  navCache: NavCache,
  exceptLocalEvents: boolean,
  days: readonly Date[],
): Map<string, EventInstance[]> {
  const shown = events
    .filter(
      (event) => isShowInCalendar(event, navCache) && !(exceptLocalEvents && !isNormalEvent(event)),
    )
    .map((event) => ({ event, start: +event.start, last: +dates.lastInstant(event) }));
  return new Map(
    days.flatMap((day) => {
      const [begin, end] = [+day, +dates.dayAfter(day)];
      // `last` is the event's final instant rather than its exclusive end, hence `>=`. Days
      // without events get no key.
      const found = shown.filter(({ start, last }) => start < end && last >= begin);
      return found.length > 0 ? [[toDayKey(day), found.map(({ event }) => event)] as const] : [];
    }),
  );
}
