import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';

/** The last days up to today by their number, or the days from one date to another. */
export type DateRange = string | { start: CalendarDate; end: CalendarDate };

/** A day of the calendar; January is 1. */
interface CalendarDate {
  y: number;
  m: number;
  d: number;
}

const presets: ReadonlyMap<string, number> = new Map(
  [1, 7, 30, 90, 180, 360].map((days) => [`${days}D`, days]),
);

/**
 * The first and the last millisecond of a range of days in a time zone; nothing for a text that
 * names no range.
 */
export function calculateDateRange(
  range: DateRange,
  timeZone: SafeTimeZoneInfo,
  now: number,
): { start: number; end: number } | undefined {
  if (typeof range !== 'string') {
    const dayOf = ({ y, m, d }: CalendarDate) =>
      dayjs.safeTz(`${y}-${m}-${d}`, 'YYYY-M-D', timeZone);
    return {
      start: dayOf(range.start).startOf('day').valueOf(),
      end: dayOf(range.end).endOf('day').valueOf(),
    };
  }
  const days = presets.get(range);
  if (days === undefined) return undefined;
  const today = dayjs.safeTz(now, timeZone);
  return {
    start: today
      .subtract(days - 1, 'day')
      .startOf('day')
      .valueOf(),
    end: today.endOf('day').valueOf(),
  };
}
