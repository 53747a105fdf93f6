// Date arithmetic in the device's time zone. Days and months follow the wall clock, so they stay
// whole across daylight-saving changes; shorter units are exact durations.

export interface DateRange {
  start: Date;
  end: Date;
}

type Singular = 'millisecond' | 'minute' | 'hour' | 'day' | 'month';
export type Unit = Singular | `${Singular}s`;

const unitMs = { millisecond: 1, minute: 60_000, hour: 3_600_000, day: 86_400_000 };

const singular = (unit: Unit) => (unit.endsWith('s') ? unit.slice(0, -1) : unit) as Singular;

export function add(date: Date, amount: number, unit: Unit): Date {
  const name = singular(unit);
  const result = new Date(date);
  if (name === 'day') {
    result.setDate(date.getDate() + amount);
  } else if (name === 'month') {
    const lastDay = new Date(date.getFullYear(), date.getMonth() + amount + 1, 0).getDate();
    result.setMonth(date.getMonth() + amount, Math.min(date.getDate(), lastDay));
  } else {
    result.setTime(+date + amount * unitMs[name]);
  }
  return result;
}

export function startOf(date: Date, unit: Unit): Date {
  const name = singular(unit);
  if (name === 'month') return new Date(date.getFullYear(), date.getMonth());
  if (name === 'day') return atMinutes(date, 0);
  const sinceMidnight =
    minutesOfDay(date) * unitMs.minute + date.getSeconds() * 1000 + date.getMilliseconds();
  return new Date(+date - (sinceMidnight % unitMs[name]));
}

export const min = (a: Date, b: Date) => (a <= b ? a : b);
export const max = (a: Date, b: Date) => (a >= b ? a : b);

/** The absolute difference. Days and months are counted on the calendar. */
export function diff(a: Date, b: Date, unit: Unit = 'milliseconds'): number {
  const name = singular(unit);
  if (name === 'day') return Math.abs(dayNumber(a) - dayNumber(b));
  if (name === 'month') {
    return Math.abs((a.getFullYear() - b.getFullYear()) * 12 + a.getMonth() - b.getMonth());
  }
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
  const result = new Date(date);
  result.setHours(time.getHours(), time.getMinutes(), time.getSeconds(), time.getMilliseconds());
  return result;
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
  return dayAfter(date, -((date.getDay() - firstOfWeek + 7) % 7));
}

export function daysFrom(first: Date, length: number): Date[] {
  return Array.from({ length }, (_, index) => dayAfter(first, index));
}

/** The whole weeks that cover the month of `date`. */
export function visibleDays(date: Date, localizer: { firstOfWeek(): number }): Date[] {
  const first = startOfWeek(startOf(date, 'month'), localizer.firstOfWeek());
  const lastOfMonth = new Date(date.getFullYear(), date.getMonth() + 1, 0);
  return daysFrom(first, Math.ceil((diff(first, lastOfMonth, 'day') + 1) / 7) * 7);
}

export function splitIntoWeeks<Day>(days: readonly Day[]): Day[][] {
  return Array.from({ length: days.length / 7 }, (_, week) => days.slice(week * 7, week * 7 + 7));
}

/** Numbers the calendar days consecutively, whatever their length. */
export function dayNumber(date: Date): number {
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / unitMs.day;
}

/** The last instant of a range whose end is exclusive: one that ends at midnight ends the day before. */
export const lastInstant = ({ start, end }: DateRange) => new Date(Math.max(+start, +end - 1));

export const minutesOfDay = (date: Date) => date.getHours() * 60 + date.getMinutes();

/** The time at which the wall clock shows this many minutes past the day's midnight. */
export function atMinutes(day: Date, minutes: number): Date {
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), 0, minutes);
}
