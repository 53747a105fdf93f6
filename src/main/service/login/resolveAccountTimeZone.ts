import {
  getUtcOffsetMinutes,
  resolveSafeTimeZoneByCorvaneTimeZone,
  type SafeTimeZoneInfo,
} from 'corvane-utils';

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
