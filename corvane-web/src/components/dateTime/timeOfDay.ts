import { dayjs, type SafeTimeZoneInfo } from 'corvane-utils';

/** The instant at which a zone's clocks show a "YYYY-MM-DD" date and an "HH:mm" time. */
export function concatDateWithTime(date: string, time: string, zone: SafeTimeZoneInfo): number {
  return dayjs.safeTz(`${date}T${time}`, zone).valueOf();
}

export function splitDateAndTime(timestamp: number, zone: SafeTimeZoneInfo) {
  const zoned = dayjs.safeTz(timestamp, zone);
  return { date: zoned.format('YYYY-MM-DD'), time: zoned.format('HH:mm') };
}

/** Reads "9", "930", "9.30" or "09:30" as "09:30". */
export function parseTimeOfDay(text: string): string | undefined {
  const [, hours, minutes = '00'] = /^([01]?\d|2[0-3])(?:[:.]?([0-5]\d))?$/.exec(text.trim()) ?? [];
  return hours && `${hours.padStart(2, '0')}:${minutes}`;
}
