import { getUtcOffsetMinutes, isTimeInDST } from 'corvane-utils';
import type { TFunction } from 'i18next';
import { TimeZoneI18nMap } from './timeZoneList.ts';

/** An offset from UTC as "+05:30". */
export function getDisplayOffset(offsetMinutes: number): string {
  const distance = Math.abs(offsetMinutes);
  const pad = (part: number) => String(Math.floor(part)).padStart(2, '0');
  return `${offsetMinutes < 0 ? '-' : '+'}${pad(distance / 60)}:${pad(distance % 60)}`;
}

/** Minutes east of UTC; undefined for a zone that the runtime does not know. */
export function getTimeZoneOffsetMinutes(timeZoneId: string, at = Date.now()): number | undefined {
  const offset = getUtcOffsetMinutes(at, timeZoneId);
  return offset.isOk() ? offset.value : undefined;
}

/** "(UTC +02:00, daylight saving time) Berlin". Pass an unescaped `t`. */
export function getDisplayTimeZoneNameWithUTC({
  timeZoneName,
  offsetMinutes,
  isInDST,
  t,
}: {
  timeZoneName: string;
  offsetMinutes: number;
  isInDST: boolean;
  t: TFunction;
}): string {
  const offset = `UTC ${getDisplayOffset(offsetMinutes)}`;
  const prefix = isInDST
    ? t('common.connect.comma', { left: offset, right: t('misctext.time.dst') })
    : offset;
  return `(${prefix}) ${timeZoneName}`;
}

/** A zone's display name with its current offset. Pass an unescaped `t`. */
export function describeTimeZone(id: string, t: TFunction): string {
  const offsetMinutes = getTimeZoneOffsetMinutes(id);
  if (offsetMinutes === undefined) return id;
  const isInDST = isTimeInDST(Date.now(), id, offsetMinutes);
  const nameKey = TimeZoneI18nMap[id];
  const timeZoneName = nameKey ? t(nameKey) : id;
  return getDisplayTimeZoneNameWithUTC({ timeZoneName, offsetMinutes, isInDST, t });
}
