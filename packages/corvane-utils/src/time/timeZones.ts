import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { Dayjs } from 'dayjs';
import { convertDeprecatedTimeZoneId } from './convertDeprecatedTimeZoneId.ts';
import { offsetsOfNamedZone } from './offsetAt.ts';
import type { SafeTimeZoneInfo } from './safeTimeZoneInfo.ts';
import { dayjs } from './safeTz.ts';

/** The device's time zone; UTC where the runtime cannot tell. */
export function guessCurrentTimeZone(): SafeTimeZoneInfo {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  const utcOffsetMinutes = offsetsOfNamedZone(timeZone)?.(Date.now());
  if (utcOffsetMinutes === undefined) {
    console.error('guessCurrentTimeZone error', timeZone);
    return { timeZone: 'UTC', utcOffsetMinutes: 0 };
  }
  return { timeZone, utcOffsetMinutes };
}

/** The time zone of the mail service's user setting, whose offset is in milliseconds. */
export function resolveSafeTimeZoneByCorvaneTimeZone(
  setting: { id: string; offset: number } | undefined,
): SafeTimeZoneInfo {
  if (!setting) return guessCurrentTimeZone();
  return { timeZone: setting.id, utcOffsetMinutes: setting.offset / 60_000 };
}

export interface AccountTimeZoneSettings {
  /** The service's own record of a zone, its offset in milliseconds. */
  timeZone?: { id: string; offset: number } | undefined;
  /** A name of the zone database, which newer services know as well. */
  timeZoneIdV2?: string | undefined;
}

/** The time zone that an account's user has chosen. */
export function resolveAccountTimeZone(
  { timeZone, timeZoneIdV2 }: AccountTimeZoneSettings,
  enableTimeZoneV2: boolean,
  now: number = Date.now(),
): SafeTimeZoneInfo {
  if (enableTimeZoneV2 && timeZoneIdV2) {
    const offset = getUtcOffsetMinutes(now, timeZoneIdV2);
    if (offset.isOk()) return { timeZone: timeZoneIdV2, utcOffsetMinutes: offset.value };
  }
  return resolveSafeTimeZoneByCorvaneTimeZone(timeZone);
}

/** How many minutes a zone is east of UTC at a time. */
export function getUtcOffsetMinutes(
  date: Date | Dayjs | number,
  timeZone: string,
): EitherResult<number> {
  const offsetAt = offsetsOfNamedZone(convertDeprecatedTimeZoneId(timeZone));
  if (offsetAt && dayjs(date).isValid()) return ok(offsetAt(date.valueOf()));
  return err({
    code: GlobalErrCode.TIMEZONE_UNRECOGNIZABLE,
    reason: `time zone unrecognizable: ${timeZone}, maybe time zone is wrong, or the runtime not support this time zone`,
  });
}

/** Whether a time lies in the daylight saving of a zone; works on both sides of the equator. */
export function isTimeInDST(
  date: Date | Dayjs | number,
  timeZone: string,
  utcOffsetMinutes: number,
): boolean {
  const moment = dayjs.safeTz(date, { timeZone, utcOffsetMinutes });
  const january = moment.startOf('year');
  const offsets = [january.utcOffset(), january.add(6, 'month').utcOffset()];
  const dstOffset = Math.max(...offsets);
  return dstOffset !== Math.min(...offsets) && moment.utcOffset() === dstOffset;
}

/** Whether two zones have the same offset now and at the start of every month of this year. */
export function compareTimeZones(first: string, second: string): boolean {
  if (first === second) return true;
  const now = new Date();
  const monthStarts = Array.from({ length: 12 }, (_, month) => new Date(now.getFullYear(), month));
  return [now, ...monthStarts].every((instant) => {
    const firstOffset = getUtcOffsetMinutes(instant, first);
    const secondOffset = getUtcOffsetMinutes(instant, second);
    return firstOffset.isOk() && secondOffset.isOk() && firstOffset.value === secondOffset.value;
  });
}
