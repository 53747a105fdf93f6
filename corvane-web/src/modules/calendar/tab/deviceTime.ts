import { type CalendarEvent, toSafeTimeZone } from 'corvane-core-sdk';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';

/**
 * Where an event lies on the device's clock, which the grid and the printout follow. An all-day
 * event keeps the dates of its own zone, from midnight to the midnight after its last day.
 */
export function getDeviceSpan({
  start,
  end,
  allDay,
  timeZone,
}: Pick<CalendarEvent, 'start' | 'end' | 'allDay' | 'timeZone'>): { start: number; end: number } {
  if (!allDay) return { start, end };
  function toMidnight(time: number, addedDays: number) {
    const day = dayjs.safeTz(time, toSafeTimeZone(timeZone));
    return new Date(day.year(), day.month(), day.date() + addedDays).getTime();
  }
  return { start: toMidnight(start, 0), end: toMidnight(Math.max(start, end - 1), 1) };
}

/** The time of a new event. Selected days become the same dates in the account's zone. */
export function getSlotEventTime(
  { start, end, isAllDay }: { start: Date; end: Date; isAllDay: boolean },
  zone: SafeTimeZoneInfo,
) {
  if (!isAllDay) return { startTimestamp: +start, endTimestamp: +end, isAllDay };
  const toMidnight = (day: Date, addedDays: number) =>
    dayjs
      .utc(Date.UTC(day.getFullYear(), day.getMonth(), day.getDate() + addedDays))
      .safeTz(zone, true)
      .valueOf();
  return {
    startTimestamp: toMidnight(start, 0),
    endTimestamp: toMidnight(end, 1) - 1000,
    isAllDay,
  };
}
