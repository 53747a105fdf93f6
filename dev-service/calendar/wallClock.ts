/*
 * Converts between wall-clock times, which have no zone, and instants in epoch milliseconds, and
 * words a time for people to read. Wall-clock times are calculated with as if they were UTC, so
 * their results must not be mixed with instants. Going from one to the other takes a zone, through
 * toInstant and fromInstant.
 */
import type { RpcEventTime } from 'corvane-request-routes';
import {
  type CorvaneDateTime,
  convertCorvaneDateTimeToTimestamp,
  convertRawWsTimeZoneToSafeTzDstRule,
  convertTimeStampToCorvaneDateTime,
  convertZonedTimeToCorvaneDateTime,
  dayjs,
} from 'corvane-utils';
import { getRequestLanguage, isInEnglish } from '../http/requestLanguage.ts';
import { translateTexts } from '../sample/translateTexts.ts';

export type Zone = RpcEventTime['timeZone'];

export interface Span {
  start: number;
  end: number;
}

/**
 * This holds for wall-clock milliseconds. Between instants, a day on which the clocks change is
 * longer or shorter.
 */
export const dayMs = 24 * 60 * 60_000;

/** A wall-clock time as if it were UTC, which makes every day 24 hours long. */
export function toWallMs({ y, m, d, hr, min, sec }: CorvaneDateTime): number {
  // Months count from 1 in these times but from 0 in Date.UTC, so June is 6 here and 5 there.
  return Date.UTC(y, m - 1, d, hr, min, sec);
}

export function fromWallMs(wallMs: number): CorvaneDateTime {
  return convertZonedTimeToCorvaneDateTime(dayjs.utc(wallMs));
}

function toZoneParams({ id, offset, rawWsTimeZone }: Zone) {
  // If the zone's rule is missing or cannot be converted, the id and the offset have to suffice.
  // The offset is stored in milliseconds and passed on in minutes: 7,200,000 becomes 120.
  const rule = rawWsTimeZone && convertRawWsTimeZoneToSafeTzDstRule(rawWsTimeZone);
  const safeTzDstRule = rule?.isOk() ? rule.value : undefined;
  return { timeZone: id, utcOffsetMinutes: offset / 60_000, safeTzDstRule };
}

export function toInstant(dateTime: CorvaneDateTime, zone: Zone): number {
  return convertCorvaneDateTimeToTimestamp({ ...toZoneParams(zone), dateTime });
}

export function fromInstant(timeStamp: number, zone: Zone): CorvaneDateTime {
  return convertTimeStampToCorvaneDateTime({ ...toZoneParams(zone), timeStamp });
}

export function spanOf({ start, end, timeZone }: RpcEventTime): Span {
  return { start: toInstant(start, timeZone), end: toInstant(end, timeZone) };
}

/** A moment without length counts when it lies at the range's start or inside it. */
export function overlaps(span: Span, range: Span): boolean {
  // For a range from 10:00 to 11:00, an event from 9:00 to 10:00 does not count. One from 10:00 to
  // 10:00 does, and one from 11:00 to 11:00 does not.
  return span.start < range.end && (span.end > range.start || span.start >= range.start);
}

/** The zone of the machine, which is also that of the sample accounts. */
export function localZone(): Zone {
  const id = Intl.DateTimeFormat().resolvedOptions().timeZone;
  // JavaScript counts offsets westwards, so two hours ahead of UTC is -120 there and 7,200,000
  // here. It is the offset of this moment, not that of an event's date.
  return { id, offset: -new Date().getTimezoneOffset() * 60_000 };
}

function formatDate(time: ReturnType<typeof dayjs>, language: string): string {
  if (isInEnglish()) return time.format('ddd D MMM YYYY');
  // The time holds wall-clock values as UTC, so formatting it in another zone could shift the
  // date.
  const format = { weekday: 'short', day: 'numeric', month: 'short', year: 'numeric' } as const;
  return time
    .toDate()
    .toLocaleDateString(language, { ...format, calendar: 'gregory', timeZone: 'UTC' });
}

/** As in "Mon 8 Jun 2026, 10:00 – 11:30 (Europe/Berlin)". */
export function describeTime({ start, end, allDay, timeZone }: RpcEventTime): string {
  const language = getRequestLanguage();
  const from = dayjs.utc(toWallMs(start));
  // An all-day event ends at the midnight after its last day. One millisecond less turns 9 June
  // 00:00 into 8 June, so a single day is shown as one. The maximum keeps an event without length
  // from ending before it starts.
  const to = dayjs.utc(Math.max(toWallMs(start), toWallMs(end) - (allDay ? 1 : 0)));
  const [fromDate, toDate] = [from, to].map((time) => formatDate(time, language));
  const isOneDay = fromDate === toDate;
  if (allDay)
    return isOneDay
      ? `${fromDate}, ${translateTexts('all day', language)}`
      : `${fromDate} – ${toDate}`;
  // The end's date is written out only if it differs from the start's.
  const until = `${isOneDay ? '' : `${toDate}, `}${to.format('HH:mm')}`;
  return `${fromDate}, ${from.format('HH:mm')} – ${until} (${timeZone.id})`;
}
