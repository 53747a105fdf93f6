import { dayjs, type SafeTimeZoneInfo, type SafeTzDstRule } from 'corvane-utils';

/** Fixed while a recurrence editor is open. */
export interface RecurrenceRuleOptions {
  weekStart: number;
  timeZoneId: string;
  /** With `dstRule`, serves only for a zone that the runtime doesn't know. */
  utcOffsetMinutes: number;
  dstRule?: SafeTzDstRule;
}

export function getZone(options: RecurrenceRuleOptions): SafeTimeZoneInfo {
  const { timeZoneId: timeZone, utcOffsetMinutes, dstRule } = options;
  return { timeZone, utcOffsetMinutes, dstRule };
}

/** The time that the zone's clocks show at an instant, as if it were UTC. */
export function toWallClock(timestamp: number, options: RecurrenceRuleOptions): number {
  return timestamp + dayjs.safeTz(timestamp, getZone(options)).utcOffset() * 60_000;
}

export function fromWallClock(wallClock: number, options: RecurrenceRuleOptions): number {
  return dayjs.utc(wallClock).safeTz(getZone(options), true).valueOf();
}
