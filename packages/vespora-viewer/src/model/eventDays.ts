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
  if (allDay || dates.diff(start, end, 'hours') > 24) return true;
  return !dates.eq(start, end, 'day') && !dates.eq(end, dates.startOf(end, 'day'));
}

/** The shown events by "YYYY-MM-DD", each under every day that it covers. */
export function getGroupEventMap(
  events: readonly EventInstance[],
  navCache: NavCache,
  exceptLocalEvents: boolean,
): Map<string, EventInstance[]> {
  const map = new Map<string, EventInstance[]>();
  for (const event of events) {
    if (!isShowInCalendar(event, navCache) || (exceptLocalEvents && !isNormalEvent(event)))
      continue;
    for (const day of dates.range(event.start, dates.lastInstant(event))) {
      const key = toDayKey(day);
      const list = map.get(key);
      if (list) list.push(event);
      else map.set(key, [event]);
    }
  }
  return map;
}
