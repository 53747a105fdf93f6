/*
 * Turns the mail service's textual description of daylight saving into a numeric `SafeTzDstRule`.
 * The first daylight entry gives the start and both offsets, the first standard entry only the
 * end. Reading stops at the first missing or non-numeric part that it checks, and the caller gets
 * an error result with the reason instead of an exception.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { SafeTimeZoneDSTRule, SafeTzDstRule } from './safeTimeZoneInfo.ts';

/** The mail service's description of a zone's daylight saving, after RFC 5545; numbers are texts. */
export interface RawWsTimeZone {
  daylightcList?: readonly RawWsTimeZoneRule[];
  standardcList?: readonly RawWsTimeZoneRule[];
}

/** Comes from the organiser's calendar program, so any part can be missing. */
export interface RawWsTimeZoneRule {
  /** Offset before the change, in milliseconds. */
  tzoffsetFrom?: string;
  /** Offset after the change, in milliseconds. */
  tzoffsetTo?: string;
  dtStart?: Partial<Record<'year' | 'month' | 'day' | 'hour' | 'minute' | 'second', string>>;
  recurRuleList?: readonly {
    byMonthList?: readonly string[];
    byDayList?: readonly { number?: string; weekday?: string }[];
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
  const fromMs = parseInteger(tzoffsetFrom);
  const toMs = parseInteger(tzoffsetTo);
  // Both offsets come from the daylight entry, so those of the standard entry are not looked at.
  if (Number.isNaN(fromMs) || Number.isNaN(toMs)) {
    return invalid(
      `tzoffsetFrom or tzoffsetTo is not a number, tzoffsetFrom: ${tzoffsetFrom}, tzoffsetTo: ${tzoffsetTo}`,
    );
  }

  const dstStart = convertRawWsTimeZoneDSTRuleToSafeTimeZoneDSTRule(daylight);
  if (dstStart.isErr()) return dstStart;
  const dstEnd = convertRawWsTimeZoneDSTRuleToSafeTimeZoneDSTRule(standard);
  if (dstEnd.isErr()) return dstEnd;
  // With 3600000 before the change and 7200000 after it, the saving is 60 minutes on a standard
  // offset of 60.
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
    year: parseInteger(dtStart?.year),
    month: parseInteger(dtStart?.month),
    day: parseInteger(dtStart?.day),
    hour: parseInteger(dtStart?.hour),
    minute: parseInteger(dtStart?.minute),
    second: parseInteger(dtStart?.second),
  };
  if (Object.values(startTime).some(Number.isNaN)) {
    return invalid(
      `year, month, day, hour, minute or second is not a number, value: ${JSON.stringify(dtStart)}`,
    );
  }

  const recurrence = recurRuleList?.[0];
  if (!recurrence) return invalid('recurRuleList is empty');
  const { byMonthList, byDayList } = recurrence;
  const month = byMonthList?.[0];
  if (month === undefined) return invalid('byMonthList is empty');
  const byMonth = parseInteger(month);
  if (Number.isNaN(byMonth)) {
    return invalid(`byMonth is not a number, byMonthList: ${JSON.stringify(byMonthList)}`);
  }
  const day = byDayList?.[0];
  if (!day) return invalid('byDayList is empty');
  // Can be negative: -1 means the last such weekday of the month.
  const nth = parseInteger(day.number);
  if (Number.isNaN(nth)) return invalid(`number is not a number, number: ${day.number}`);
  // Ranges are not checked here. `offsetsOfDstRule` turns down a month of 13 or the empty text
  // that replaces a missing weekday, and `offsetsOf` then uses the fixed offset.
  return ok({ startTime, rule: { byMonth, byWeekday: { nth, weekday: day.weekday ?? '' } } });
}

/**
 * A missing text is read like an empty one and gives NaN, so callers need just one test for both.
 */
function parseInteger(text: string | undefined): number {
  return Number.parseInt(text ?? '', 10);
}

function invalid(reason: string) {
  return err({ code: GlobalErrCode.TIMEZONE_RAW_WS_TIME_ZONE_INVALID, reason });
}
