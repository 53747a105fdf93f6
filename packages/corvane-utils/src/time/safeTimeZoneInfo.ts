/** A time zone that can always be used, even when the runtime does not know its id. */
export interface SafeTimeZoneInfo {
  /** Zone-database name, or another id that the mail service sends. */
  timeZone: string;
  /** Minutes east of UTC, for an unknown id without a rule. */
  utcOffsetMinutes: number;
  /** Daylight saving, for an unknown id. */
  dstRule?: SafeTzDstRule;
}

/** When daylight saving starts and ends each year, and what it does to the clock. */
export interface SafeTzDstRule {
  dstStart: SafeTimeZoneDSTRule;
  dstEnd: SafeTimeZoneDSTRule;
  dstSavingMinutes: number;
  standardOffsetMinutes: number;
}

/** A yearly change of the clock: its first time, and the day on which it comes back. */
export interface SafeTimeZoneDSTRule {
  startTime: {
    year: number;
    month: number;
    day: number;
    hour: number;
    minute: number;
    second: number;
  };
  rule: { byMonth: number; byWeekday: { nth: number; weekday: string } };
}
