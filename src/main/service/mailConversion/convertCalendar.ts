/*
 * Reshapes core API calendar data into the form that mail records carry, with start, end, time
 * zone and recurrence grouped under the event's `time`. `convertCalendar` brings the parts
 * together: it works out the end from start and duration, and uses the event's zone for the last
 * day of a recurrence too. `convertToTimingSendTime` stands apart and serves scheduled mails.
 */
import type {
  CoreApiCalendar,
  CoreApiDateTime,
  CoreApiDuration,
  CoreApiRecurrenceRule,
  CoreApiTimeZone,
  CoreApiTimeZoneRule,
} from 'corvane-incremental-sync';
import type { IMailData } from 'corvane-request-routes';
import {
  convertTimeStampToCorvaneDate,
  convertZonedTimeToCorvaneDateTime,
  dayjs,
} from 'corvane-utils';

/** The core API abbreviates weekdays as iCalendar does. */
const coreApiWeekdayToCorvaneWeekday: Readonly<Record<string, string>> = {
  SU: 'SUNDAY',
  MO: 'MONDAY',
  TU: 'TUESDAY',
  WE: 'WEDNESDAY',
  TH: 'THURSDAY',
  FR: 'FRIDAY',
  SA: 'SATURDAY',
};

export function convertCoreApiCalendarRecurrenceRuleToMailCalendarRecurrenceRule(
  rule: CoreApiRecurrenceRule,
  zone: { timeZone: string; utcOffsetMinutes: number },
) {
  // A `count` that is 0 or missing means no limit: `hasCount` is false and `computedCount`
  // undefined. An `until` of 0 counts as missing too.
  const { freq, interval, until, count = 0 } = rule;
  return {
    freq,
    userFreq: freq,
    interval,
    hasUntil: Boolean(until),
    computedUntil: until ? convertTimeStampToCorvaneDate({ ...zone, timeStamp: until }) : undefined,
    hasCount: count !== 0,
    computedCount: count > 0 ? count : undefined,
    weekStart: rule.weekStart && coreApiWeekdayToCorvaneWeekday[rule.weekStart],
    byMonthList: rule.byMonthListOfYear,
    byMonthdayList: rule.byDayListOfMonth,
    byWeekdayList: rule.byDayListOfWeek?.map(({ weekday }) => ({
      weekday: coreApiWeekdayToCorvaneWeekday[weekday],
    })),
    bySetPos: rule.bySetPosList,
  };
}

/**
 * Unlike the rule of an event, this one keeps the abbreviated weekdays and their numbers, and it
 * turns numbers into text.
 */
export function convertCoreApiTimeZoneRecurrenceRuleToCorvaneTimeZoneDSTRecurRule(
  rule: CoreApiRecurrenceRule,
) {
  return {
    byDayList: rule.byDayListOfWeek?.map(({ number, weekday }) => ({
      number: number?.toString(),
      weekday,
    })),
    byMonthList: rule.byMonthListOfYear?.map(String),
    freq: rule.freq,
    interval: rule.interval?.toString(),
    weekStart: rule.weekStart,
  };
}

function convertCoreApiDateTimeToCorvaneTimeZondDstRuleDtStart(time: CoreApiDateTime) {
  // Naming the fields leaves out others such as `tzId`. The values become text without padding, so
  // month 3 gives '3'.
  const fields = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const;
  return Object.fromEntries(fields.map((field) => [field, `${time[field]}`]));
}

/** Returns nothing for a zone without yearly rules in both directions. */
export function convertCoreApiTimeZoneToRawWsTimeZone(zone: CoreApiTimeZone) {
  const { tzId, daylightcList = [], standardcList = [] } = zone;
  // Only the first rule of each list is tested here. A later one without `recurRuleList` is
  // dropped, because `convert` returns an empty array for it and `flatMap` removes that.
  if (!daylightcList[0]?.recurRuleList || !standardcList[0]?.recurRuleList) return undefined;
  const convert = ({ recurRuleList, ...rule }: CoreApiTimeZoneRule) =>
    recurRuleList
      ? {
          tzoffsetFrom: `${rule.tzoffsetFrom}`,
          tzoffsetTo: `${rule.tzoffsetTo}`,
          dtStart: convertCoreApiDateTimeToCorvaneTimeZondDstRuleDtStart(rule.dtStart),
          recurRuleList: recurRuleList.map(
            convertCoreApiTimeZoneRecurrenceRuleToCorvaneTimeZoneDSTRecurRule,
          ),
        }
      : [];
  return {
    tzId,
    daylightcList: daylightcList.flatMap(convert),
    standardcList: standardcList.flatMap(convert),
  };
}

/**
 * The total is positive only when `sign` is truthy. 1 hour and 30 minutes give 3600 + 1800 = 5400
 * with it, and -5400 without. An empty duration adds nothing, so the end equals the start.
 */
export function getDurationSeconds(duration: CoreApiDuration): number {
  const { week = 0, day = 0, hour = 0, minute = 0, second = 0, sign } = duration;
  const total = week * 604_800 + day * 86_400 + hour * 3600 + minute * 60 + second;
  return sign ? total : -total;
}

export function getEndTime(start: CoreApiDateTime, duration: CoreApiDuration) {
  const { year, month, day, hour, minute, second, tzId } = start;
  // Holds the clock fields as UTC, so the time zone of this process can't shift them. `Date.UTC`
  // counts months from 0.
  const wallClock = dayjs.utc(Date.UTC(year, month - 1, day, hour, minute, second));
  // `||` also catches an empty `tzId`, which `??` would let through.
  const zoned = wallClock.safeTz({ timeZone: tzId || 'UTC', utcOffsetMinutes: 0 }, true);
  // The duration is added to the full date, so it may cross midnight: 23:30 plus 5400 seconds ends
  // at 01:00 the next day.
  return convertZonedTimeToCorvaneDateTime(zoned.add(getDurationSeconds(duration), 'second'));
}

/**
 * Here the input is a moment to be expressed in the zone, not clock fields that already belong to
 * it as in `getEndTime`. `tzId` is written last, so the result names the zone as it was given.
 */
export function convertToTimingSendTime(time: { dateTime: number | string; timezone: string }) {
  const zoned = dayjs(time.dateTime).safeTz({ timeZone: time.timezone, utcOffsetMinutes: 0 });
  return { ...convertZonedTimeToCorvaneDateTime(zoned), tzId: time.timezone };
}

export function convertCalendar(calendar: CoreApiCalendar): IMailData['calendar'] {
  // Without a start there is nothing to compute from, and the calendar is returned as the same
  // object.
  if (!calendar.event?.dtStart) return calendar;
  // The fields taken out here are missing from the `event` that is returned. They live on only in
  // converted form, inside its `time`.
  const { dtStart, duration = {}, rrule, vtimezone, time, ...event } = calendar.event;
  const { year: y, month: m, day: d, hour: hr, minute: min, second: sec } = dtStart;
  // The event's own zone comes first, then the zone of the start, then UTC.
  const { id = dtStart.tzId || 'UTC', offset = 0 } = time?.timeZone ?? {};
  const rawWsTimeZone = vtimezone && convertCoreApiTimeZoneToRawWsTimeZone(vtimezone);
  // The offset is divided from milliseconds into minutes: 28,800,000 gives 480.
  const recurrenceRule =
    rrule &&
    convertCoreApiCalendarRecurrenceRuleToMailCalendarRecurrenceRule(rrule, {
      timeZone: id,
      utcOffsetMinutes: offset / 60_000,
    });
  // `time` is spread first so that the computed start, end and zone replace its own. The
  // conditional spreads leave a key out altogether when there is no value for it.
  const converted = {
    ...time,
    start: { y, m, d, hr, min, sec },
    end: getEndTime(dtStart, duration),
    timeZone: { ...time?.timeZone, id, offset, ...(rawWsTimeZone && { rawWsTimeZone }) },
    ...(recurrenceRule && { recurrenceRule }),
  };
  return { ...calendar, event: { ...event, time: converted } };
}
