import type { RpcEventTime, RpcRecurrenceRuleForCreate } from 'corvane-request-routes';
import {
  type CorvaneDateTime,
  convertCorvaneDateTimeToTimestamp,
  convertRawWsTimeZoneToSafeTzDstRule,
  convertZonedTimeToCorvaneDateTime,
  dayjs,
  type SafeTimeZoneInfo,
} from 'corvane-utils';
import type { EventTimeZone, SDKEventTime } from '../records.ts';
import {
  convertRecurrenceRuleToRPCEventRecurrenceRuleForCreate,
  convertRPCRecurrenceRuleForReceiveToRecurrenceRule,
} from './recurrenceRule.ts';

const midnight = { hr: 0, min: 0, sec: 0 };

export function toSafeTimeZone({ timeZoneId, ...rules }: EventTimeZone): SafeTimeZoneInfo {
  return { timeZone: timeZoneId, ...rules };
}

export function convertRPCEventTimeForReceiveToSDKEventTime(time: RpcEventTime): SDKEventTime {
  const { allDay } = time;
  const { id: timeZone, offset, rawWsTimeZone } = time.timeZone;
  const utcOffsetMinutes = offset / 60_000;
  const converted = rawWsTimeZone && convertRawWsTimeZoneToSafeTzDstRule(rawWsTimeZone);
  const dstRule = converted?.isOk() ? converted.value : undefined;
  const read = (dateTime: CorvaneDateTime) =>
    convertCorvaneDateTimeToTimestamp({
      dateTime,
      timeZone,
      utcOffsetMinutes,
      safeTzDstRule: dstRule,
    });

  const start = read(time.start);
  let end = read(time.end);
  // The fields decide, not the instant: where summer time starts at midnight, a day begins at 01:00.
  if (allDay && time.end.hr === 0 && time.end.min === 0 && time.end.sec === 0) {
    end = (end > start ? end : read(startOfNextDay(time.start))) - 1000;
  }
  const rule = time.recurrence ? time.recurrenceRule : undefined;
  return {
    start,
    end,
    allDay,
    timeZone: { timeZoneId: timeZone, utcOffsetMinutes, dstRule },
    recurrenceRule:
      rule &&
      convertRPCRecurrenceRuleForReceiveToRecurrenceRule(rule, timeZone, utcOffsetMinutes, dstRule),
  };
}

/** An all-day event covers the whole days of its start and end, whatever their times of day. */
export function convertSDKEventTimeToRPCEventTimeForCreate(
  time: Omit<SDKEventTime, 'timeZone'>,
  zone: SafeTimeZoneInfo,
): RpcEventTime<RpcRecurrenceRuleForCreate> {
  const { allDay, recurrenceRule: rule } = time;
  const { timeZone, utcOffsetMinutes, dstRule } = zone;
  const zonedStart = dayjs.safeTz(time.start, zone);
  const start = convertZonedTimeToCorvaneDateTime(zonedStart);
  const end = convertZonedTimeToCorvaneDateTime(dayjs.safeTz(time.end, zone));
  return {
    start: allDay ? { ...start, ...midnight } : start,
    end: allDay ? startOfNextDay(end) : end,
    allDay,
    timeZone: { id: timeZone, offset: zonedStart.utcOffset() * 60_000 },
    recurrence: rule !== undefined,
    recurrenceRule:
      rule &&
      convertRecurrenceRuleToRPCEventRecurrenceRuleForCreate({
        rule,
        timeZone,
        utcOffsetMinutes,
        dstRule,
      }),
  };
}

function startOfNextDay({ y, m, d }: CorvaneDateTime): CorvaneDateTime {
  return convertZonedTimeToCorvaneDateTime(dayjs.utc(Date.UTC(y, m - 1, d + 1)));
}
