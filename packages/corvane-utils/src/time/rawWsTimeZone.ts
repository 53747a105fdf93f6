import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { SafeTimeZoneDSTRule, SafeTzDstRule } from './safeTimeZoneInfo.ts';

/** The mail service's description of a zone's daylight saving, after RFC 5545; numbers are texts. */
export interface RawWsTimeZone {
  daylightcList?: readonly RawWsTimeZoneRule[];
  standardcList?: readonly RawWsTimeZoneRule[];
}

export interface RawWsTimeZoneRule {
  /** Offset before the change, in milliseconds. */
  tzoffsetFrom: string;
  /** Offset after the change, in milliseconds. */
  tzoffsetTo: string;
  dtStart: Record<'year' | 'month' | 'day' | 'hour' | 'minute' | 'second', string>;
  recurRuleList?: readonly {
    byMonthList: readonly string[];
    byDayList: readonly { number: string; weekday: string }[];
  }[];
}

/** Reads the service's description of daylight saving into the rule of a safe time zone. */
export function convertRawWsTimeZoneToSafeTzDstRule({
  daylightcList,
  standardcList,
}: RawWsTimeZone): EitherResult<SafeTzDstRule> {
  const daylight = daylightcList?.[0];
  const standard = standardcList?.[0];
  if (!daylight || !standard) return invalid('daylightcList or standardcList is empty');

  const { tzoffsetFrom, tzoffsetTo } = daylight;
  const fromMs = Number.parseInt(tzoffsetFrom, 10);
  const toMs = Number.parseInt(tzoffsetTo, 10);
  if (Number.isNaN(fromMs) || Number.isNaN(toMs)) {
    return invalid(
      `tzoffsetFrom or tzoffsetTo is not a number, tzoffsetFrom: ${tzoffsetFrom}, tzoffsetTo: ${tzoffsetTo}`,
    );
  }

  const dstStart = convertRawWsTimeZoneDSTRuleToSafeTimeZoneDSTRule(daylight);
  if (dstStart.isErr()) return dstStart;
  const dstEnd = convertRawWsTimeZoneDSTRuleToSafeTimeZoneDSTRule(standard);
  if (dstEnd.isErr()) return dstEnd;
  return ok({
    dstStart: dstStart.value,
    dstEnd: dstEnd.value,
    dstSavingMinutes: (toMs - fromMs) / 60_000,
    standardOffsetMinutes: fromMs / 60_000,
  });
}

/** Reads one of the yearly changes of the clock. */
export function convertRawWsTimeZoneDSTRuleToSafeTimeZoneDSTRule({
  dtStart,
  recurRuleList,
}: RawWsTimeZoneRule): EitherResult<SafeTimeZoneDSTRule> {
  const startTime = {
    year: Number.parseInt(dtStart.year, 10),
    month: Number.parseInt(dtStart.month, 10),
    day: Number.parseInt(dtStart.day, 10),
    hour: Number.parseInt(dtStart.hour, 10),
    minute: Number.parseInt(dtStart.minute, 10),
    second: Number.parseInt(dtStart.second, 10),
  };
  if (Object.values(startTime).some(Number.isNaN)) {
    return invalid(
      `year, month, day, hour, minute or second is not a number, value: ${JSON.stringify(dtStart)}`,
    );
  }

  const recurrence = recurRuleList?.[0];
  if (!recurrence) return invalid('recurRuleList is empty');
  const { byMonthList, byDayList } = recurrence;
  const [month] = byMonthList;
  if (month === undefined) return invalid('byMonthList is empty');
  const byMonth = Number.parseInt(month, 10);
  if (Number.isNaN(byMonth)) {
    return invalid(`byMonth is not a number, byMonthList: ${JSON.stringify(byMonthList)}`);
  }
  const [day] = byDayList;
  if (!day) return invalid('byDayList is empty');
  const nth = Number.parseInt(day.number, 10);
  if (Number.isNaN(nth)) return invalid(`number is not a number, number: ${day.number}`);
  return ok({ startTime, rule: { byMonth, byWeekday: { nth, weekday: day.weekday } } });
}

function invalid(reason: string) {
  return err({ code: GlobalErrCode.TIMEZONE_RAW_WS_TIME_ZONE_INVALID, reason });
}
