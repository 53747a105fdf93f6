import { dates } from 'pall-calendar';
import type { EventInstance } from '../model/types.ts';
import { toDayKey } from '../time/timeUtils.ts';

/** The events that start between the day of `current` and the end of its month, by start day. */
export function getScheduleDataByList(eventList: readonly EventInstance[], current: Date) {
  const firstDay = dates.startOf(current, 'day');
  return Map.groupBy(
    eventList.filter(({ start }) => start >= firstDay && dates.eq(start, current, 'month')),
    ({ start }) => toDayKey(start),
  );
}
