/*
 * Works out which days a calendar view covers and writes times as translated text. Plain values
 * pass through `kitDate` or `dates`, which share the zone from `setTimeZone`, so ranges and texts
 * agree on where a day begins. Functions that take a `Dayjs` keep the zone and locale it already
 * has.
 */
import type { ConfigType, Dayjs } from 'dayjs';
import { dates } from 'pall-calendar';
import { t } from '../i18n/kitI18n.ts';
import { CalendarViewMode } from '../model/enums.ts';
import { getDateLocale, kitDate, localizer } from './kitDate.ts';

/**
 * Sunday comes first because `day()` gives 0 for Sunday, whatever day the locale's weeks begin on.
 */
const weekdayKeys = [
  'pc_pall_sunday',
  'pc_pall_monday',
  'pc_pall_tuesday',
  'pc_pall_wednesday',
  'pc_pall_thursday',
  'pc_pall_friday',
  'pc_pall_saturday',
] as const;

const fullDate = 'YYYY/MM/DD';
const monthAndDay = (time: Dayjs) => time.format(t('pc_common_uitls_date_month_day'));
const clock = (time: Dayjs) => time.format('HH:mm');
const dayText = (time: Dayjs) => `${monthAndDay(time)} ${getWeekDay(time)}`;

export const getWeekDay = (time: Dayjs) => t(weekdayKeys[time.day()]);

/** "YYYY-MM-DD" */
export const toDayKey = (date: Date) => dates.toWallClock(date).toISOString().slice(0, 10);

/** A week's range runs from a Sunday to a Saturday, so it is 14 days where weeks start on Monday. */
export function firstVisibleDay(date: ConfigType, viewMode: CalendarViewMode): Dayjs {
  const day = kitDate(date);
  if (viewMode === CalendarViewMode.MONTH) return day.startOf('month').startOf('week');
  // With Monday weeks, Wednesday the 10th goes back to Monday the 8th, then `day(0)` to Sunday the
  // 7th; `lastVisibleDay` goes from Sunday the 14th to Saturday the 20th.
  return viewMode === CalendarViewMode.WEEK ? day.startOf('week').day(0) : day.startOf('day');
}

export function lastVisibleDay(date: ConfigType, viewMode: CalendarViewMode): Dayjs {
  const day = kitDate(date);
  if (viewMode === CalendarViewMode.MONTH) return day.endOf('month').endOf('week');
  return viewMode === CalendarViewMode.WEEK ? day.endOf('week').day(6) : day.endOf('day');
}

/** The whole weeks that cover the month of `date`. */
export function visibleDays(date: Date): Date[] {
  return dates.visibleDays(date, { firstOfWeek: () => localizer.firstOfWeek(getDateLocale()) });
}

/**
 * Compares with the start of today, so a time earlier today isn't past.
 */
export const isPastTime = (day: Date) => day < dates.startOf(new Date(), 'day');

export function formatCalendarTime(start: Dayjs, end: Dayjs): string {
  if (start.isSame(end, 'day')) return `${dayText(start)} ${clock(start)} - ${clock(end)}`;
  // The year shows only when the two ends lie in different years.
  const date = start.isSame(end, 'year') ? monthAndDay : (time: Dayjs) => time.format(fullDate);
  return `${date(start)} ${clock(start)} - ${date(end)} ${clock(end)}`;
}

/** `end` is exclusive. */
export function formatInviteTimeForAllDay(start: ConfigType, end: ConfigType): string {
  const first = kitDate(start);
  const last = kitDate(end).subtract(1, 'day');
  if (!first.isSame(end, 'year')) return `${first.format(fullDate)} - ${last.format(fullDate)}`;
  // A one-day event gives the same text twice, which the set reduces to one.
  return [...new Set([dayText(first), dayText(last)])].join(' - ');
}

export function formatBlockTime(timestamp: ConfigType): string {
  const time = kitDate(timestamp);
  const isThisYear = time.year() === kitDate(Date.now()).year();
  const date = isThisYear ? monthAndDay(time) : time.format(fullDate);
  return `${date} ${getWeekDay(time)} ${clock(time)}`;
}
