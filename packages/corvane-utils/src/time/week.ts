import type { Dayjs } from 'dayjs';

export interface WeekOptions {
  /** The first day of a week, from 0 for Sunday to 6 for Saturday. */
  weekStart: number;
}

export function getWeekStartOfDate(date: Dayjs, { weekStart }: WeekOptions): Dayjs {
  if (!Number.isInteger(weekStart)) throw new Error('weekStart must be an integer');
  if (weekStart < 0 || weekStart > 6) throw new Error('weekStart must be between 0 and 6');
  return date.subtract((date.day() - weekStart + 7) % 7, 'day').startOf('day');
}

/** The last millisecond of the week that a date lies in. */
export function getWeekEndOfDate(date: Dayjs, options: WeekOptions): Dayjs {
  return getWeekStartOfDate(date, options).add(6, 'day').endOf('day');
}

/** Whether a number is a day of the week: 0 for Sunday to 6 for Saturday. */
export function isWeekday(day: number): day is 0 | 1 | 2 | 3 | 4 | 5 | 6 {
  return Number.isInteger(day) && day >= 0 && day <= 6;
}
