import type { RpcRecurrenceRule, RpcRecurrenceRuleForCreate } from 'corvane-request-routes';
import {
  convertCorvaneDateToTimestamp,
  convertTimeStampToCorvaneDate,
  isWeekday,
  type SafeTimeZoneInfo,
  type SafeTzDstRule,
} from 'corvane-utils';
import type { RecurrenceRule } from '../records.ts';

export function convertRPCRecurrenceRuleForReceiveToRecurrenceRule(
  rule: RpcRecurrenceRule,
  timeZone: string,
  utcOffsetMinutes: number,
  safeTzDstRule?: SafeTzDstRule,
): RecurrenceRule {
  const { freq, userFreq, interval, weekStart = 0, byMonthList, bySetPos } = rule;
  const date = rule.hasUntil ? rule.computedUntil : undefined;
  return {
    freq,
    userFreq,
    byMonthList,
    bySetPos,
    interval: interval || 1,
    count: rule.hasCount ? rule.computedCount : undefined,
    until:
      date && convertCorvaneDateToTimestamp({ date, timeZone, utcOffsetMinutes, safeTzDstRule }),
    weekStart: isWeekday(weekStart) ? weekStart : 0,
    byWeekdayList: rule.byWeekdayList?.map(({ weekday, number = 0 }) => ({ weekday, nth: number })),
    byMonthDayList: rule.byMonthdayList,
  };
}

export function convertRecurrenceRuleToRPCEventRecurrenceRuleForCreate({
  rule: { until, byWeekdayList, ...rule },
  dstRule: safeTzDstRule,
  ...zone
}: SafeTimeZoneInfo & { rule: RecurrenceRule }): RpcRecurrenceRuleForCreate {
  return {
    ...rule,
    byWeekdayList: byWeekdayList?.map(({ weekday, nth }) => ({ weekday, number: nth })),
    until:
      until === undefined
        ? undefined
        : convertTimeStampToCorvaneDate({ ...zone, safeTzDstRule, timeStamp: until }),
  };
}
