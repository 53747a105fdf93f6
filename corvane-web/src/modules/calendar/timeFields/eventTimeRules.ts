import { resolveEndTimeWhenSetStartTime, resolveStartTimeWhenSetEndTime } from 'corvane-core-sdk';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import { splitDateAndTime } from '#web/components/dateTime/timeOfDay.ts';

export interface EventSpan {
  startTimestamp: number;
  endTimestamp: number;
  isAllDay: boolean;
}

/** All-day events move by the calendar: elapsed time would slip a day when the clocks change. */
function countDays(from: number, to: number, zone: SafeTimeZoneInfo): number {
  const dateOf = (time: number) => dayjs.utc(splitDateAndTime(time, zone).date);
  return dateOf(to).diff(dateOf(from), 'day');
}

export function addDays(timestamp: number, days: number, zone: SafeTimeZoneInfo): number {
  return dayjs.safeTz(timestamp, zone).add(days, 'day').valueOf();
}

const maxNightMs = 12 * 3_600_000;
const lastNightTime = '06:00';

/**
 * Another time of day for the end of a short event can lie past midnight, or before it again: 06:00 is
 * the next morning for an event that starts at 22:00. 08:00 is rather the first half of a move.
 */
function findNearbyEnd(
  { startTimestamp, endTimestamp }: EventSpan,
  value: number,
  zone: SafeTimeZoneInfo,
): number {
  const isShort = (end: number) => end > startTimestamp && end - startTimestamp <= maxNightMs;
  const hasOtherDate = countDays(endTimestamp, value, zone) !== 0;
  if (hasOtherDate || endTimestamp - startTimestamp > maxNightMs) return value;
  const days = splitDateAndTime(value, zone).time <= lastNightTime ? [-1, 1] : [-1];
  return days.map((count) => addDays(value, count, zone)).find(isShort) ?? value;
}

/** Moving the start keeps the length. An end before the start pulls the start along. */
export function getEventTimeHelper<Time extends EventSpan>(time: Time, zone: SafeTimeZoneInfo) {
  const { startTimestamp: currentStartTimestamp, endTimestamp: currentEndTimestamp } = time;
  return {
    changeStartTime(value: number): Time {
      if (!time.isAllDay) {
        const endTimestamp = resolveEndTimeWhenSetStartTime({
          currentStartTimestamp,
          currentEndTimestamp,
          newStartTimestamp: value,
        });
        return { ...time, startTimestamp: value, endTimestamp };
      }
      const days = countDays(currentStartTimestamp, value, zone);
      const startTimestamp = addDays(currentStartTimestamp, days, zone);
      const endTimestamp = Math.max(startTimestamp, addDays(currentEndTimestamp, days, zone));
      return { ...time, startTimestamp, endTimestamp };
    },

    changeEndTime(value: number): Time {
      const newEndTimestamp = time.isAllDay
        ? addDays(currentEndTimestamp, countDays(currentEndTimestamp, value, zone), zone)
        : findNearbyEnd(time, value, zone);
      const startTimestamp = resolveStartTimeWhenSetEndTime({
        currentStartTimestamp,
        newEndTimestamp,
      });
      return { ...time, startTimestamp, endTimestamp: newEndTimestamp };
    },
  };
}

/** An all-day event shows from the start of its first day to the end of its last. */
export function resolveDisplayTime(time: EventSpan, zone: SafeTimeZoneInfo) {
  const { startTimestamp, endTimestamp } = time;
  if (!time.isAllDay) return { startTimestamp, endTimestamp };
  return {
    startTimestamp: dayjs.safeTz(startTimestamp, zone).startOf('day').valueOf(),
    endTimestamp: dayjs.safeTz(endTimestamp, zone).endOf('day').valueOf(),
  };
}
