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
export function toWallClock(timestamp: number, zone: SafeTimeZoneInfo): number {
  return timestamp + dayjs.safeTz(timestamp, zone).utcOffset() * 60_000;
}

export function fromWallClock(wallClock: number, zone: SafeTimeZoneInfo): number {
  return dayjs.utc(wallClock).safeTz(zone, true).valueOf();
}
