/*
 * Puts a recurrence rule into a translated sentence and provides the names of weekdays, months and
 * positions that the form controls show too. The sentence grows from the inside: day names are
 * joined, set into a pattern for the frequency, then combined with the time of day, the start and
 * the end. Where a rule leaves out its weekday, month day or month, the start of the event fills
 * it in.
 */
import type { ComposeEventTime, RecurrenceRule } from 'corvane-core-sdk';
import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { TFunction } from 'i18next';
import { formatDuration } from '#web/utils/index.ts';
import {
  convertWeekdayListToWeekdayOption,
  findWeekdayGroup,
  isNthWeekdayOption,
  type NthWeekdayOption,
  type WeekdayList,
  type WeekdayOption,
  WorkingDayList,
} from './weekdays.ts';

/**
 * The index is the weekday's number, with 0 for Sunday as in dayjs, so the order must not change.
 */
const weekdayNames = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;
const monthNumbers = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12] as const;

export const WeekdayI18nKeys = weekdayNames.map(
  (name) => `calendar.recurrence.day.${name}` as const,
);
/**
 * Month 1 is at index 0, so lookups subtract 1. The literal types let the translation function
 * check the keys.
 */
export const MonthI18nKeys = monthNumbers.map((n) => `calendar.recurrence.month.${n}` as const);

const WeekdayOptionsI18nKeys = {
  calendarDay: 'calendar.recurrence.option.day.calendar.day',
  workingDay: 'calendar.recurrence.option.day.weekday',
  weekend: 'calendar.recurrence.option.day.weekend',
} as const;

const NthWeekdayI18nKeys = {
  1: 'calendar.recurrence.nth.first',
  2: 'calendar.recurrence.nth.second',
  3: 'calendar.recurrence.nth.third',
  4: 'calendar.recurrence.nth.fourth',
  '-1': 'calendar.recurrence.nth.last',
} as const;

/**
 * Portuguese says "na primeira" before Monday to Friday, its "feiras", but "no primeiro" before all
 * other days. Languages without such forms use their only one.
 */
export function getWeekdayContext(option: WeekdayOption): { context?: 'feira' } {
  // Compares with the option itself, so the group `workingDay` doesn't match although it covers
  // the same days: Portuguese has "último dia útil".
  return WorkingDayList.some((weekday) => weekday === option) ? { context: 'feira' } : {};
}

export function getNthWeekdayDesc(
  nth: NthWeekdayOption,
  option: WeekdayOption,
  t: TFunction,
): string {
  return t(NthWeekdayI18nKeys[nth], getWeekdayContext(option));
}

export function getWeekdayOptionDesc(option: WeekdayOption, t: TFunction): string {
  // Tests the type, not truthiness, since Sunday is 0. A number outside 0 to 6 has no key and
  // gives an empty text.
  const key = typeof option === 'number' ? WeekdayI18nKeys[option] : WeekdayOptionsI18nKeys[option];
  return key ? t(key) : '';
}

/**
 * Joins from the left, with a different connector before the last text: Monday, Wednesday and
 * Friday take the comma form first, then the form with "and". One text is returned as it is and an
 * empty list gives an empty string.
 */
function joinTexts([first = '', ...rest]: readonly string[], t: TFunction): string {
  return rest.reduce((left, right, index) => {
    const isLast = index === rest.length - 1;
    return t(isLast ? 'common.connect.last' : 'common.connect.comma', { left, right });
  }, first);
}

/**
 * `option` decides the grammatical form of the position, while `weekday` is the text that follows
 * it. They are separate so that a position can precede the text of a whole list of days. An `nth`
 * that is no position, such as the 0 of a weekly rule, leaves the bare text.
 */
function withNth(
  nth: number,
  option: WeekdayOption,
  t: TFunction,
  weekday = getWeekdayOptionDesc(option, t),
): string {
  if (!isNthWeekdayOption(nth)) return weekday;
  return t('calendar.recur.pattern.nth.weekday', {
    nth: getNthWeekdayDesc(nth, option, t),
    weekday,
    ...getWeekdayContext(option),
  });
}

export function getWeekdayDesc(list: WeekdayList, t: TFunction): string {
  const hasNth = list.some(({ nth }) => isNthWeekdayOption(nth));
  // A group name fits only if no day has a position of its own: "the first Monday and the last
  // Monday" must stay apart. Repeated weekdays are dropped before the comparison.
  const group = !hasNth && findWeekdayGroup([...new Set(list.map(({ weekday }) => weekday))]);
  if (group) return getWeekdayOptionDesc(group, t);
  // Sorts a copy, so the rule's own list keeps its order. The sort is stable: two entries for
  // Monday stay in the order of the rule.
  const texts = list
    .toSorted((a, b) => a.weekday - b.weekday)
    .map(({ weekday, nth }) => withNth(nth, weekday, t));
  return joinTexts(texts, t);
}

/**
 * Weekdays take precedence over month days, and without either the day of the start is used.
 */
function describeDaysOfMonth(rule: RecurrenceRule, startDay: number, t: TFunction): string {
  const { byWeekdayList = [], byMonthDayList = [], bySetPos = [] } = rule;
  const [firstWeekday] = byWeekdayList;
  if (firstWeekday) {
    const weekdays = getWeekdayDesc(byWeekdayList, t);
    if (bySetPos.length === 0) return weekdays;
    // With position -1, Saturday and Sunday form the group `weekend` and read "the last weekend
    // day". Days that form no group borrow the grammar of the first one.
    const option = convertWeekdayListToWeekdayOption(byWeekdayList) ?? firstWeekday.weekday;
    return joinTexts(
      bySetPos.map((nth) => withNth(nth, option, t, weekdays)),
      t,
    );
  }
  // With a position, the days after the first are only its fallback in short months.
  const days = bySetPos.length > 0 ? byMonthDayList.slice(0, 1) : byMonthDayList;
  // The last and the first day have texts of their own; the others are named by number.
  const texts = (days.length > 0 ? days : [startDay]).map((day) =>
    day === -1
      ? withNth(-1, 'calendarDay', t)
      : day === 1
        ? t('calendar.recur.pattern.firstMonthday')
        : t('calendar.recur.pattern.monthday', { day }),
  );
  return joinTexts(texts, t);
}

/** The date of a rule that means one day of the year, as birthdays do. */
function findYearlyDate(rule: RecurrenceRule, start: ReturnType<typeof dayjs>) {
  const { byWeekdayList = [], byMonthList = [], byMonthDayList = [], bySetPos = [] } = rule;
  const [month = start.month() + 1, ...otherMonths] = byMonthList;
  const [day = start.date(), ...otherDays] = byMonthDayList;
  // With a weekday, a position or a second month or day, the rule isn't one date and needs the
  // longer wording. Days counted from the end are excluded below, as they have no fixed date. The
  // date is set to the 1st before the month changes, so the start's own day never meets a month
  // too short for it.
  const isOneDay = [byWeekdayList, bySetPos, otherMonths, otherDays].every(({ length }) => !length);
  // A leap year has all dates.
  return isOneDay && day > 0
    ? start
        .year(2024)
        .date(1)
        .month(month - 1)
        .date(day)
    : undefined;
}

function describePattern(rule: RecurrenceRule, start: ReturnType<typeof dayjs>, t: TFunction) {
  // `interval` is renamed because i18next chooses plural forms by the name `count`.
  const { freq, interval: count, byWeekdayList = [], byMonthList = [] } = rule;
  // Many languages have no plural forms, but all have a word for "daily".
  const isEach = count === 1;
  if (freq === 'DAILY') {
    return isEach ? t('calendar.recur.each.day') : t('calendar.recur.pattern.daily', { count });
  }
  if (freq === 'WEEKLY') {
    const list = byWeekdayList.length > 0 ? byWeekdayList : [{ weekday: start.day(), nth: 0 }];
    // All seven days in each week mean the same as a daily rule. With a longer interval the weeks
    // must still be told: "Every 2 weeks on every day".
    const isEveryDay = findWeekdayGroup(list.map(({ weekday }) => weekday)) === 'calendarDay';
    if (isEach && isEveryDay) return t('calendar.recur.each.day');
    const days = isEveryDay ? t('calendar.recurrence.option.day.all') : getWeekdayDesc(list, t);
    return isEach
      ? t('calendar.recur.each.week', { days })
      : t('calendar.recur.pattern.weekly', { count, days });
  }
  // Only for an interval of 1. A rule for every second year goes on to the wording with separate
  // days and months.
  const yearlyDate = freq === 'YEARLY' && isEach && findYearlyDate(rule, start);
  if (yearlyDate) {
    const date = yearlyDate.format(t('calendar.recur.dayFormat'));
    return t('calendar.recur.each.date', { date });
  }
  const days = describeDaysOfMonth(rule, start.date(), t);
  if (freq === 'MONTHLY') {
    return isEach
      ? t('calendar.recur.each.month', { days })
      : t('calendar.recur.pattern.monthly', { count, days });
  }
  // A month number without a key, such as 13, is skipped.
  const monthNames = (byMonthList.length > 0 ? byMonthList : [start.month() + 1])
    .flatMap((month) => MonthI18nKeys[month - 1] ?? [])
    .map((key) => t(key));
  const months = joinTexts(monthNames, t);
  return isEach
    ? t('calendar.recur.each.year', { days, months })
    : t('calendar.recur.pattern.yearly', { count, days, months });
}

/**
 * From 24 hours on, the two times of day no longer tell the length: 09:00 to 09:00 could be one
 * day or three. Such events show their start and duration instead.
 */
const isMultiDay = (durationMs: number) => durationMs >= 24 * 60 * 60_000;
const padStartWith0 = (value: number) => `${value}`.padStart(2, '0');

function describeTime(time: ComposeEventTime, zone: SafeTimeZoneInfo, t: TFunction): string {
  if (time.isAllDay) return t('calendar.recur.time.allday');
  const start = dayjs.safeTz(time.startTimestamp, zone);
  const end = dayjs.safeTz(time.endTimestamp, zone);
  const durationMs = time.endTimestamp - time.startTimestamp;
  const values = {
    startHour: padStartWith0(start.hour()),
    startMinute: padStartWith0(start.minute()),
    timeZoneDesc: '',
  };
  if (isMultiDay(durationMs)) {
    const duration = formatDuration(Math.round(durationMs / 60_000));
    return t('calendar.recur.time.multiday', { ...values, duration });
  }
  // An event shorter than a day may still pass midnight, and then reads like "23:00 – 01:00"
  // without a date.
  const [endHour, endMinute] = [end.hour(), end.minute()].map(padStartWith0);
  return t('calendar.recur.time.normal', { ...values, endHour, endMinute });
}

/**
 * A series in words, or nothing without a rule. `zone` must be the event's own, since the rule's
 * days are; `t` must not escape.
 */
export function getRecurrenceDescription(
  time: ComposeEventTime,
  zone: SafeTimeZoneInfo,
  t: TFunction,
): string {
  const { recurrenceRule: rule, startTimestamp } = time;
  if (!rule) return '';
  const toDate = (timestamp: number) =>
    dayjs.safeTz(timestamp, zone).format(t('calendar.recur.dateFormat'));
  const values = {
    pattern: describePattern(rule, dayjs.safeTz(startTimestamp, zone), t),
    time: describeTime(time, zone, t),
    start: toDate(startTimestamp),
  };
  // Must come before the count: the modal adds an `until` to rules with a count so that the date
  // is shown. A rule with neither reads as endless.
  if (rule.until !== undefined) {
    return t('calendar.recur.series.until', { ...values, until: toDate(rule.until) });
  }
  if (rule.count) return t('calendar.recur.series.count', { ...values, count: rule.count });
  return t('calendar.recur.series.endless', values);
}
