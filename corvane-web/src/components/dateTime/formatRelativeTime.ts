import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';
import type { Dayjs } from 'dayjs';

type NearBucket = 'sameDay' | 'nextDay' | 'nextWeek' | 'lastDay' | 'lastWeek';

/** A date-format template for each distance from today. */
export type DisplayFormatConfig = Record<NearBucket, string> & {
  sameElse: string | ((time: Dayjs, now: Dayjs) => string);
};

/** Counted by the calendar, so that a day with a clock change is still one day. */
const dayNumber = (time: Dayjs) => Date.UTC(time.year(), time.month(), time.date()) / 86_400_000;

function getBucket(days: number): keyof DisplayFormatConfig {
  if (days < -6 || days >= 7) return 'sameElse';
  if (days < -1) return 'lastWeek';
  if (days > 1) return 'nextWeek';
  if (days === 0) return 'sameDay';
  return days < 0 ? 'lastDay' : 'nextDay';
}

/** Formats a time by its distance from today, both seen in the given zone. */
export function formatRelativeTime(
  timestamp: number,
  zone: SafeTimeZoneInfo,
  formats: DisplayFormatConfig,
): string {
  const time = dayjs.safeTz(timestamp, zone);
  const now = dayjs.safeTz(Date.now(), zone);
  const format = formats[getBucket(dayNumber(time) - dayNumber(now))];
  return typeof format === 'function' ? format(time, now) : time.format(format);
}
