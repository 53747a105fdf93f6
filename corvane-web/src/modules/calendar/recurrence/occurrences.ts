import type { RecurrenceRule } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { dayjs } from 'corvane-utils';
import { RRule, Weekday } from 'rrule';
import { fromWallClock, getZone, type RecurrenceRuleOptions, toWallClock } from './wallClock.ts';

export const DefaultCount = 10;

const RuleFreqMap = {
  DAILY: RRule.DAILY,
  WEEKLY: RRule.WEEKLY,
  MONTHLY: RRule.MONTHLY,
  YEARLY: RRule.YEARLY,
};
const periodUnits = { DAILY: 'day', WEEKLY: 'week', MONTHLY: 'month', YEARLY: 'year' } as const;

export interface RuleParams {
  rule: RecurrenceRule;
  startTimestamp: number;
  options: RecurrenceRuleOptions;
}

export interface SeriesBounds {
  activeUntilType: 'none' | 'count' | 'untilDate';
  /** The start of the first occurrence. */
  startTimestamp: number;
  /** While their type isn't active, `count` and `until` hold the value on offer. */
  count: number;
  until: number;
}

// The engine counts from Monday.
const toEngineWeekday = (weekday: number) => new Weekday((weekday + 6) % 7);
// To the engine, an empty list means every day.
const unlessEmpty = <Item>(list: Item[] | undefined) => (list?.length ? list : null);

/** The engine knows no zones: its times are wall-clock times, written as UTC. */
export function getRRule(rule: RecurrenceRule, startTimestamp: number): RRule {
  const { freq, byWeekdayList = [] } = rule;
  const hasMonthParts = freq === 'MONTHLY' || freq === 'YEARLY';
  const weekdays = freq === 'DAILY' ? [] : byWeekdayList.map(({ weekday }) => weekday);
  return new RRule({
    freq: RuleFreqMap[freq],
    dtstart: new Date(startTimestamp),
    interval: rule.interval,
    wkst: toEngineWeekday(rule.weekStart),
    count: rule.count ?? null,
    until: rule.until === undefined ? null : new Date(rule.until),
    bymonth: freq === 'YEARLY' ? unlessEmpty(rule.byMonthList) : null,
    byweekday: unlessEmpty(weekdays.map(toEngineWeekday)),
    bymonthday: hasMonthParts ? unlessEmpty(rule.byMonthDayList) : null,
    bysetpos: hasMonthParts ? unlessEmpty(rule.bySetPos) : null,
  });
}

function noOccurrence(rule: RecurrenceRule) {
  return err({
    code: GlobalErrCode.CALENDAR_RECURRENCE_RULE_CANNOT_FIND_VALID_TIME,
    reason: `cannot find valid start time by rule: ${JSON.stringify(rule)}`,
  });
}

/** The start of the last of `count` occurrences. */
export function getUntilTimestampByCount(
  { rule, startTimestamp, options }: RuleParams,
  count: number,
): EitherResult<number> {
  const zone = getZone(options);
  const counted = { ...rule, count, until: undefined };
  const last = getRRule(counted, toWallClock(startTimestamp, zone)).all().at(-1);
  return last ? ok(fromWallClock(last.getTime(), zone)) : noOccurrence(rule);
}

/**
 * The engine walks from a rule's start, which takes seconds up to the year 9999. This starts it a
 * few periods before the limit instead, in step with the interval.
 */
function findLastOccurrence(rule: RecurrenceRule, first: number, limit: number): number {
  const unit = periodUnits[rule.freq];
  const start = dayjs.utc(first);
  // The parts that the engine derives from the start must not move with it.
  const { bymonth, bymonthday, bynmonthday, ...parts } = getRRule(rule, first).options;
  const fixed = {
    freq: parts.freq,
    interval: parts.interval,
    wkst: parts.wkst,
    bysetpos: parts.bysetpos,
    byweekday: parts.byweekday,
    bymonth,
    bymonthday: [...bymonthday, ...bynmonthday],
  };
  const periods = Math.floor(dayjs.utc(limit).diff(start, unit) / rule.interval);
  for (let lookBack = 2; ; lookBack *= 4) {
    const skipped = Math.max(0, periods - lookBack);
    const dtstart = start.add(skipped * rule.interval, unit).toDate();
    const last = new RRule({ ...fixed, dtstart }).before(new Date(limit), true);
    if (last || skipped === 0) return last?.getTime() ?? first;
  }
}

export function getUTCEndOfTheDay(timestamp: number): number {
  return new Date(timestamp).setUTCHours(23, 59, 59, 999);
}

/** Moves the start onto the first occurrence, and the until onto the last one up to its day. */
export function getValidTime({
  rule,
  startTimestamp,
  options,
}: RuleParams): EitherResult<{ start: number; until?: number }> {
  const zone = getZone(options);
  const endless = { ...rule, count: undefined, until: undefined };
  const wanted = toWallClock(startTimestamp, zone);
  const first = getRRule(endless, wanted).after(new Date(wanted), true)?.getTime();
  if (first === undefined) return noOccurrence(rule);
  // Converting back could pick the other instant of an hour that the clocks repeat.
  const start = first === wanted ? startTimestamp : fromWallClock(first, zone);
  if (rule.until === undefined) return ok({ start });
  const limit = getUTCEndOfTheDay(toWallClock(rule.until, zone));
  if (limit < first) return ok({ start, until: start });
  return ok({ start, until: fromWallClock(findLastOccurrence(endless, first, limit), zone) });
}

export function getValidStartAndUntil(params: RuleParams): EitherResult<SeriesBounds> {
  const { count, until } = params.rule;
  const offered = until === undefined ? getUntilTimestampByCount(params, DefaultCount) : ok(until);
  if (offered.isErr()) return offered;
  const countType = count ? 'count' : 'none';
  return getValidTime(params).applyOnOk((valid) => ({
    activeUntilType: until === undefined ? countType : 'untilDate',
    count: count || DefaultCount,
    startTimestamp: valid.start,
    until: valid.until ?? offered.value,
  }));
}
