// Date arithmetic in one time zone for the whole page: the device's, or that of `setTimeZone`. Days
// and months follow its wall clock, so they stay whole across daylight-saving changes; shorter units
// are exact durations.

import { instantWhenShown, type OffsetAt, offsetsOf, type SafeTimeZoneInfo } from 'corvane-utils';

export interface DateRange {
  start: Date;
  end: Date;
}

type Singular = 'millisecond' | 'minute' | 'hour' | 'day' | 'month';
export type Unit = Singular | `${Singular}s`;

const unitMs = { millisecond: 1, minute: 60_000, hour: 3_600_000, day: 86_400_000 };

const deviceOffsetAt: OffsetAt = (instantMs) => -new Date(instantMs).getTimezoneOffset();
let offsetAt = deviceOffsetAt;

/** Without a zone, days and times follow the device again. */
export function setTimeZone(zone: SafeTimeZoneInfo | undefined): void {
  offsetAt = zone ? offsetsOf(zone) : deviceOffsetAt;
}

/** What the wall clock shows, as the UTC fields of a date. */
export function toWallClock(date: Date): Date {
  const offset = Number.isNaN(+date) ? 0 : offsetAt(+date);
  return new Date(+date + offset * unitMs.minute);
}

const whenShown = (wallClockMs: number) => new Date(instantWhenShown(wallClockMs, offsetAt));

const singular = (unit: Unit) => (unit.endsWith('s') ? unit.slice(0, -1) : unit) as Singular;

export function add(date: Date, amount: number, unit: Unit): Date {
  const name = singular(unit);
  if (name !== 'day' && name !== 'month') return new Date(+date + amount * unitMs[name]);
  const clock = toWallClock(date);
  if (name === 'day') return whenShown(+clock + amount * unitMs.day);
  const month = clock.getUTCMonth() + amount;
  const lastDay = new Date(Date.UTC(clock.getUTCFullYear(), month + 1, 0)).getUTCDate();
  return whenShown(clock.setUTCMonth(month, Math.min(clock.getUTCDate(), lastDay)));
}

export function startOf(date: Date, unit: Unit): Date {
  const name = singular(unit);
  if (name === 'day') return atMinutes(date, 0);
  const clock = toWallClock(date);
  if (name === 'month') {
    return whenShown(Date.UTC(clock.getUTCFullYear(), clock.getUTCMonth()));
  }
  return new Date(+date - (msOfDay(clock) % unitMs[name]));
}

export const min = (a: Date, b: Date) => (a <= b ? a : b);
export const max = (a: Date, b: Date) => (a >= b ? a : b);

/** The absolute difference. Days and months are counted on the calendar. */
export function diff(a: Date, b: Date, unit: Unit = 'milliseconds'): number {
  const name = singular(unit);
  if (name === 'day') return Math.abs(dayNumber(a) - dayNumber(b));
  if (name === 'month') return Math.abs(monthNumber(a) - monthNumber(b));
  return Math.abs(+a - +b) / unitMs[name];
}

export function eq(a: Date, b: Date, unit?: Unit): boolean {
  return unit ? +startOf(a, unit) === +startOf(b, unit) : +a === +b;
}

/** Both bounds are included. */
export function inRange(date: Date, lower: Date, upper: Date, unit: Unit = 'day'): boolean {
  const value = startOf(date, unit);
  return value >= startOf(lower, unit) && value <= startOf(upper, unit);
}

/** The day of `date` with the clock time of `time`. */
export function merge(date: Date, time: Date): Date {
  return whenShown(dayNumber(date) * unitMs.day + msOfDay(toWallClock(time)));
}

export function range(start: Date, end: Date, unit: Unit = 'day'): Date[] {
  const list: Date[] = [];
  const last = startOf(end, unit);
  for (let next = start; startOf(next, unit) <= last; next = add(start, list.length, unit)) {
    list.push(next);
  }
  return list;
}

/** The start of the day that is `amount` days away, also where the clocks skip midnight. */
export const dayAfter = (date: Date, amount = 1) => atMinutes(date, amount * 24 * 60);

export function startOfWeek(date: Date, firstOfWeek: number): Date {
  return dayAfter(date, -((weekday(date) - firstOfWeek + 7) % 7));
}

export function daysFrom(first: Date, length: number): Date[] {
  return Array.from({ length }, (_, index) => dayAfter(first, index));
}

/** The whole weeks that cover the month of `date`. */
export function visibleDays(date: Date, localizer: { firstOfWeek(): number }): Date[] {
  const firstOfMonth = startOf(date, 'month');
  const first = startOfWeek(firstOfMonth, localizer.firstOfWeek());
  const lastOfMonth = dayAfter(add(firstOfMonth, 1, 'month'), -1);
  return daysFrom(first, Math.ceil((diff(first, lastOfMonth, 'day') + 1) / 7) * 7);
}

export function splitIntoWeeks<Day>(days: readonly Day[]): Day[][] {
  return Array.from({ length: days.length / 7 }, (_, week) => days.slice(week * 7, week * 7 + 7));
}

/** Numbers the calendar days consecutively, whatever their length. */
export const dayNumber = (date: Date) => Math.floor(+toWallClock(date) / unitMs.day);

function monthNumber(date: Date): number {
  const clock = toWallClock(date);
  return clock.getUTCFullYear() * 12 + clock.getUTCMonth();
}

/** From 0 for Sunday to 6 for Saturday. */
export const weekday = (date: Date) => toWallClock(date).getUTCDay();

/** The last instant of a range whose end is exclusive: one that ends at midnight ends the day before. */
export const lastInstant = ({ start, end }: DateRange) => new Date(Math.max(+start, +end - 1));

const msOfDay = (clock: Date) => +clock - Math.floor(+clock / unitMs.day) * unitMs.day;

export const minutesOfDay = (date: Date) => Math.floor(msOfDay(toWallClock(date)) / unitMs.minute);

/** The time at which the wall clock shows this many minutes past the day's midnight. */
export function atMinutes(day: Date, minutes: number): Date {
  return whenShown(dayNumber(day) * unitMs.day + minutes * unitMs.minute);
}
