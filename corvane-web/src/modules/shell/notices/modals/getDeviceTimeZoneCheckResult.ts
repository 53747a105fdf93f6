import type { EitherResult } from 'corvane-err-utils';
import { compareTimeZones, convertDeprecatedTimeZoneId } from 'corvane-utils';
import type { TFunction } from 'i18next';
import {
  getDisplayTimeZoneNameWithUTC,
  getTimeZoneOffsetMinutes,
  TimeZoneI18nMap,
} from '#web/service/timeZone/index.ts';

export type TimeZoneMismatch = { deviceTimeZoneId: string; mailTimeZoneDisplayName: string };

type CheckResult =
  | { type: 'unchanged' | 'matchesMail'; deviceTimeZoneId: string }
  | ({ type: 'mismatched' } & TimeZoneMismatch);

export function describeTimeZone(id: string, t: TFunction): string {
  const offsetMinutes = getTimeZoneOffsetMinutes(id);
  if (offsetMinutes === undefined) return id;
  const year = new Date().getFullYear();
  const isInDST = [0, 6].some(
    (month) => (getTimeZoneOffsetMinutes(id, Date.UTC(year, month)) ?? Infinity) < offsetMinutes,
  );
  const nameKey = TimeZoneI18nMap[id];
  const timeZoneName = nameKey ? t(nameKey) : id;
  return getDisplayTimeZoneNameWithUTC({ timeZoneName, offsetMinutes, isInDST, t });
}

export async function getDeviceTimeZoneCheckResult({
  deviceTimeZoneId,
  getLastChecked,
  getMailTimeZoneId,
  t,
}: {
  deviceTimeZoneId: string;
  getLastChecked: () => Promise<EitherResult<string | undefined>>;
  getMailTimeZoneId: () => Promise<string | undefined>;
  t: TFunction;
}): Promise<CheckResult> {
  const last = await getLastChecked();
  if (last.isOk() && last.value && compareTimeZones(last.value, deviceTimeZoneId)) {
    return { type: 'unchanged', deviceTimeZoneId };
  }
  // A mailbox without a zone of its own follows the device.
  const mailZone = convertDeprecatedTimeZoneId((await getMailTimeZoneId()) || deviceTimeZoneId);
  return compareTimeZones(mailZone, deviceTimeZoneId)
    ? { type: 'matchesMail', deviceTimeZoneId }
    : {
        type: 'mismatched',
        deviceTimeZoneId,
        mailTimeZoneDisplayName: describeTimeZone(mailZone, t),
      };
}
