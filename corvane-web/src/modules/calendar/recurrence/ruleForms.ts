/*
 * Translates between an event with a recurrence rule and the four forms in which a rule is edited:
 * by day, week, month and year. Reading takes the event's rule if it suits the form, or else a
 * default built from its start, and has the start and until checked against the engine. Writing
 * goes the other way and puts the form's own parts on top of the common ones. Both directions
 * measure an event's duration in the same way, so an event that is read and written keeps its
 * length. Inputs are left as they are, and changes come back in new objects.
 */
import type { ComposeEventTime, RecurrenceRule } from 'corvane-core-sdk';
import type { EitherResult } from 'corvane-err-utils';
import { dayjs } from 'corvane-utils';
import { getValidStartAndUntil, getValidTime, type SeriesBounds } from './occurrences.ts';
import { fromWallClock, getZone, type RecurrenceRuleOptions, toWallClock } from './wallClock.ts';
import {
  convertWeekdayListToWeekdayOption,
  convertWeekdayOptionToWeekdayList,
  isNthWeekdayOption,
  type NthWeekdayOption,
  toWeekdayList,
  type WeekdayOption,
  WorkingDayList,
} from './weekdays.ts';

export const DefaultInterval = 1;
/** Every month has this day. */
export const lastCommonMonthDay = 28;

export interface CommonRule extends SeriesBounds {
  /**
   * For an all-day event this is the difference on the wall clock, not the time that passes, so it
   * makes sense only together with `isAllDay`.
   */
  durationMS: number;
  isAllDay: boolean;
  interval: number;
}

export interface DayRule extends CommonRule {
  /**
   * A working-day rule belongs to this form, but is written with the frequency WEEKLY.
   */
  activeByDayType: 'interval' | 'workingday';
}

export interface WeekRule extends CommonRule {
  /**
   * Numbered from Sunday as 0 to Saturday as 6.
   */
  checkedWeekdays: readonly number[];
}

export type DayPatternType = 'monthDay' | 'weekday';

/**
 * Holds both ways to name a day, so that the one not in use still has a value to offer.
 */
export interface DayPattern {
  /**
   * From 1 to 31, where 31 also stands for the last day of a shorter month.
   */
  monthDay: number;
  weekday: WeekdayOption;
  /**
   * -1 is the last one.
   */
  nthWeekday: NthWeekdayOption;
}

export interface MonthRule extends CommonRule, DayPattern {
  activeByMonthType: DayPatternType;
}

export interface YearRule extends CommonRule, DayPattern {
  activeByYearType: DayPatternType;
  /**
   * From 1 to 12, as in the rule.
   */
  month: number;
}

type Options = RecurrenceRuleOptions;
type Freq = RecurrenceRule['freq'];
type RuleParts = Partial<RecurrenceRule>;

/** An all-day event lasts by the calendar, so that a short or long day doesn't move its last day. */
function convertEndToDuration(time: ComposeEventTime, options: Options): number {
  const { startTimestamp: start, endTimestamp: end } = time;
  const zone = getZone(options);
  // An all-day event on the day that the clocks go back in Berlin takes 25 hours, but counts as 24
  // here.
  return time.isAllDay ? toWallClock(end, zone) - toWallClock(start, zone) : end - start;
}

function convertDurationToEnd(
  startTimestamp: number,
  durationMS: number,
  isAllDay: boolean,
  options: Options,
): number {
  // The reverse of `convertEndToDuration`. Both must get the same `isAllDay` and zone, or the end
  // shifts by the clock change.
  const zone = getZone(options);
  return isAllDay
    ? fromWallClock(toWallClock(startTimestamp, zone) + durationMS, zone)
    : startTimestamp + durationMS;
}

/**
 * Other calendars write "the last Monday" as a weekday with a number. The forms and the engine's
 * rules know it as a position among the days.
 */
export function toPositionRule(rule: RecurrenceRule): RecurrenceRule {
  const { freq, byWeekdayList: [day, ...others] = [], bySetPos = [] } = rule;
  const hasPosition = freq === 'MONTHLY' || freq === 'YEARLY';
  // Several numbered weekdays, such as the first Monday and the last Friday, don't fit into one
  // position, and an existing position must not be overwritten. Such rules are returned unchanged.
  if (!hasPosition || !isNthWeekdayOption(day?.nth) || others.length + bySetPos.length > 0) {
    return rule;
  }
  // Monday with `nth` -1 becomes Monday with the position -1. `getRRule` doesn't read `nth`, so
  // without this step the rule would mean every Monday of the month.
  return { ...rule, byWeekdayList: toWeekdayList([day.weekday]), bySetPos: [day.nth] };
}

/** Moves the start of a series onto the first day that its rule allows. */
export function moveOntoRule(time: ComposeEventTime, options: Options): ComposeEventTime {
  const { recurrenceRule, startTimestamp } = time;
  // The position form is used for the search alone. The event that is returned keeps its rule as
  // it was written.
  const rule = recurrenceRule && toPositionRule(recurrenceRule);
  const start = rule && getValidTime({ rule, startTimestamp, options });
  // An event without a rule, without an occurrence or already on one comes back as the same
  // object.
  if (!start?.isOk() || start.value.start === startTimestamp) return time;
  return withStart(time, start.value.start, options);
}

/** Moves an event to another start, and keeps its duration. */
export function withStart(
  time: ComposeEventTime,
  startTimestamp: number,
  options: Options,
): ComposeEventTime {
  // The duration has to be taken from the old start and end before either is replaced.
  const duration = convertEndToDuration(time, options);
  const endTimestamp = convertDurationToEnd(startTimestamp, duration, time.isAllDay, options);
  return { ...time, startTimestamp, endTimestamp };
}

function readStart({ startTimestamp }: ComposeEventTime, options: Options) {
  const start = dayjs.safeTz(startTimestamp, getZone(options));
  // Days 1 to 7 give 1, days 15 to 21 give 3, and day 29 gives 5. A number that isn't among the
  // options becomes -1, which is right for days 29 to 31: no later day of that weekday fits into
  // the month.
  const nth = Math.ceil(start.date() / 7);
  const nthWeekday: NthWeekdayOption = isNthWeekdayOption(nth) ? nth : -1;
  return { weekday: start.day(), monthDay: start.date(), month: start.month() + 1, nthWeekday };
}

/** Reads the event's own rule if it is of this form's frequency, and a default rule otherwise. */
function toForm<Fields>(
  time: ComposeEventTime,
  options: Options,
  defaults: RuleParts & { freq: Freq },
  readFields: (rule: RecurrenceRule) => Fields,
): EitherResult<CommonRule & Fields> {
  // `userFreq` goes first because a working-day rule has the frequency WEEKLY but must open in the
  // day form. A weekday's `nth` isn't read on this path, so a rule that has one must pass through
  // `toPositionRule` beforehand.
  const { recurrenceRule: own, startTimestamp, isAllDay } = time;
  const rule =
    own && (own.userFreq ?? own.freq) === defaults.freq
      ? own
      : { interval: DefaultInterval, weekStart: options.weekStart, ...defaults };
  // An error here means that the rule has no occurrence, and it is passed on in place of a form.
  return getValidStartAndUntil({ rule, startTimestamp, options }).applyOnOk((bounds) => ({
    ...bounds,
    isAllDay,
    durationMS: convertEndToDuration(time, options),
    interval: rule.interval,
    ...readFields(rule),
  }));
}

function readDayPattern(rule: RecurrenceRule, start: DayPattern) {
  const { byWeekdayList = [], byMonthDayList: [monthDay = start.monthDay] = [] } = rule;
  // A position counts only beside weekdays. With the month days 31 and -1, the position 1 picks
  // the earlier day and says nothing about a first weekday.
  const position = byWeekdayList.length > 0 ? rule.bySetPos?.[0] : undefined;
  const type: DayPatternType = byWeekdayList.length > 0 ? 'weekday' : 'monthDay';
  // What the rule leaves open comes from the start, so switching to the other type offers the
  // event's own day.
  const pattern: DayPattern = {
    // Day 31 falls back to the last day of every month, which is what -1 means.
    monthDay: monthDay === -1 ? 31 : monthDay,
    weekday: convertWeekdayListToWeekdayOption(byWeekdayList) ?? start.weekday,
    nthWeekday: isNthWeekdayOption(position) ? position : start.nthWeekday,
  };
  return { type, pattern };
}

export function convertEventTimeToDayRule(
  time: ComposeEventTime,
  options: Options,
): EitherResult<DayRule> {
  // `toForm` has let the rule in by its `userFreq`, so WEEKLY can only mean working days here.
  return toForm(time, options, { freq: 'DAILY' }, ({ freq }) => ({
    activeByDayType: freq === 'WEEKLY' ? ('workingday' as const) : ('interval' as const),
  }));
}

export function convertEventTimeToWeekRule(
  time: ComposeEventTime,
  options: Options,
): EitherResult<WeekRule> {
  const own = toWeekdayList([readStart(time, options).weekday]);
  return toForm(time, options, { freq: 'WEEKLY', byWeekdayList: own }, ({ byWeekdayList }) => ({
    // Imported rules often leave their weekday to the start.
    checkedWeekdays: (byWeekdayList?.length ? byWeekdayList : own).map(({ weekday }) => weekday),
  }));
}

export function convertEventTimeToMonthRule(
  time: ComposeEventTime,
  options: Options,
): EitherResult<MonthRule> {
  const start = readStart(time, options);
  return toForm(time, options, { freq: 'MONTHLY', byMonthDayList: [start.monthDay] }, (rule) => {
    const { type, pattern } = readDayPattern(rule, start);
    return { ...pattern, activeByMonthType: type };
  });
}

export function convertEventTimeToYearRule(
  time: ComposeEventTime,
  options: Options,
): EitherResult<YearRule> {
  const start = readStart(time, options);
  const parts = { byMonthList: [start.month], byMonthDayList: [start.monthDay] };
  return toForm(time, options, { freq: 'YEARLY', ...parts }, (rule) => {
    const { type, pattern } = readDayPattern(rule, start);
    // The form holds one month, so only the first of a longer list is read.
    return { ...pattern, activeByYearType: type, month: rule.byMonthList?.[0] ?? start.month };
  });
}

function getRecurrenceUntilRuleByViewStateRule(form: SeriesBounds): RuleParts {
  // Only the active limit is written, though the form holds values for both. With the type 'none'
  // the series has no end.
  if (form.activeUntilType === 'count') return { count: form.count };
  return form.activeUntilType === 'untilDate' ? { until: form.until } : {};
}

export type SeriesTime = Required<ComposeEventTime>;

function toEventTime(form: CommonRule, options: Options, freq: Freq, parts: RuleParts): SeriesTime {
  const { startTimestamp, durationMS, isAllDay, interval } = form;
  // The order of the spreads matters. `parts` may replace `freq` and `interval`, as working days
  // do, while `userFreq` still records the form.
  return {
    startTimestamp,
    endTimestamp: convertDurationToEnd(startTimestamp, durationMS, isAllDay, options),
    isAllDay,
    recurrenceRule: {
      freq,
      userFreq: freq,
      interval,
      weekStart: options.weekStart,
      ...parts,
      ...getRecurrenceUntilRuleByViewStateRule(form),
    },
  };
}

/**
 * For day 31 the rule lists 31 and -1 and takes the first match. January has both on the same day,
 * and April has only -1, which gives the 30th.
 */
function toDayParts(
  type: DayPatternType,
  { monthDay, weekday, nthWeekday }: DayPattern,
): RuleParts {
  if (type === 'weekday') {
    return { bySetPos: [nthWeekday], byWeekdayList: convertWeekdayOptionToWeekdayList(weekday) };
  }
  // The earlier of that day and the month's last one.
  if (monthDay > lastCommonMonthDay) return { byMonthDayList: [monthDay, -1], bySetPos: [1] };
  // Days up to 28 exist in every month and need no fallback.
  return { byMonthDayList: [monthDay] };
}

export function convertDayRuleToEventTime(form: DayRule, options: Options): SeriesTime {
  // The interval of 1 replaces the form's, which counts days and would skip weeks in a weekly
  // rule.
  const workingDays: RuleParts = {
    freq: 'WEEKLY',
    interval: 1,
    byWeekdayList: toWeekdayList(WorkingDayList),
  };
  const parts = form.activeByDayType === 'workingday' ? workingDays : {};
  return toEventTime(form, options, 'DAILY', parts);
}

export function convertWeekRuleToEventTime(form: WeekRule, options: Options): SeriesTime {
  const byWeekdayList = toWeekdayList(form.checkedWeekdays);
  return toEventTime(form, options, 'WEEKLY', { byWeekdayList });
}

export function convertMonthRuleToEventTime(form: MonthRule, options: Options): SeriesTime {
  return toEventTime(form, options, 'MONTHLY', toDayParts(form.activeByMonthType, form));
}

export function convertYearRuleToEventTime(form: YearRule, options: Options): SeriesTime {
  // The month narrows each year's days before the position is applied, so a third Thursday is
  // counted within that month.
  const parts = { byMonthList: [form.month], ...toDayParts(form.activeByYearType, form) };
  return toEventTime(form, options, 'YEARLY', parts);
}
