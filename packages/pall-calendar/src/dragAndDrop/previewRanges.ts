// The range that a gesture gives an event. All functions start from the event as it was grabbed.
import { minEventMinutes, type TimeSlotMetrics } from '../timeGrid/timeSlotMetrics.ts';
import { type RangeAccessors, rangeOf } from '../utils/accessors.ts';
import type { DateRange } from '../utils/dates.ts';
import * as dates from '../utils/dates.ts';

export type Direction = 'UP' | 'DOWN' | 'LEFT' | 'RIGHT';

/** The length of an all-day event that is dropped into a time column. */
const timedDropMinutes = 60;

/** An event's range for work in whole days: one of no length on a full hour lasts a day. */
export function eventTimes<E>(event: E, accessors: RangeAccessors<E>): DateRange {
  const { start, end } = rangeOf(event, accessors);
  const isEmpty = dates.eq(start, end, 'minute') && dates.minutesOfDay(start) % 60 === 0;
  return { start, end: isEmpty ? dates.add(end, 1, 'day') : end };
}

export function resizeToDay({ start, end }: DateRange, direction: Direction, day: Date): DateRange {
  if (direction === 'RIGHT') {
    return { start, end: dates.max(dates.dayAfter(day), dates.add(start, 1, 'day')) };
  }
  if (direction === 'LEFT') return { start: dates.min(day, dates.add(end, -1, 'day')), end };
  return { start, end };
}

export function resizeToSlot(
  { start, end }: DateRange,
  direction: Direction,
  slot: Date,
  metrics: TimeSlotMetrics,
): DateRange | undefined {
  if (direction === 'UP') {
    const latest = dates.add(end, -minEventMinutes, 'minutes');
    return { start: [slot, metrics.closestSlotFromDate(end, -1), latest].reduce(dates.min), end };
  }
  if (direction !== 'DOWN') return undefined;
  const { endDate } = metrics.getRange(start, dates.max(slot, metrics.closestSlotFromDate(start)));
  return { start, end: endDate };
}

/** Keeps the times of day, also across a daylight-saving change. */
export function moveByDays({ start, end }: DateRange, from: Date, to: Date): DateRange {
  const days = dates.dayNumber(to) - dates.dayNumber(from);
  return { start: dates.add(start, days, 'day'), end: dates.add(end, days, 'day') };
}

export function toWholeDays(range: DateRange): DateRange {
  return {
    start: dates.startOf(range.start, 'day'),
    end: dates.dayAfter(dates.lastInstant(range)),
  };
}

/** Keeps the event's length and the place by which it is held. */
export function moveBySlots({ start, end }: DateRange, from: Date, to: Date): DateRange {
  const minutes = dates.minutesOfDay(to) - dates.minutesOfDay(from);
  const days = dates.dayNumber(to) - dates.dayNumber(from);
  if (minutes === 0 && days === 0) return { start, end };
  const moved = dates.atMinutes(start, days * 24 * 60 + dates.minutesOfDay(start) + minutes);
  return { start: moved, end: dates.add(moved, +end - +start, 'milliseconds') };
}

/** For an event that comes from the all-day row. */
export function moveToSlot(range: DateRange, isAllDay: boolean, slot: Date): DateRange {
  const minutes = isAllDay ? timedDropMinutes : dates.diff(range.start, range.end, 'minutes');
  return { start: slot, end: dates.add(slot, minutes, 'minutes') };
}
