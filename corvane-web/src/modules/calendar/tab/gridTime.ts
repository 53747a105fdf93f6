import { type CalendarEvent, toSafeTimeZone } from 'corvane-core-sdk';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';

/**
 * Where an event lies in the grid and on paper, which follow the user's time zone. An all-day event
 * keeps the dates of its own zone, from midnight to the midnight after its last day.
 */
export function getShownSpan(
  { start, end, allDay, timeZone }: Pick<CalendarEvent, 'start' | 'end' | 'allDay' | 'timeZone'>,
  userZone: SafeTimeZoneInfo,
): { start: number; end: number } {
  if (!allDay) return { start, end };
  function toMidnight(time: number, addedDays: number) {
    const day = dayjs.safeTz(time, toSafeTimeZone(timeZone)).add(addedDays, 'day');
    return dayjs.safeTz(day.format('YYYY-MM-DD'), userZone).valueOf();
  }
  return { start: toMidnight(start, 0), end: toMidnight(Math.max(start, end - 1), 1) };
}
