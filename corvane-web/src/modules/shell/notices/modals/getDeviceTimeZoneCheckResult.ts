import type { EitherResult } from 'corvane-err-utils';
import { compareTimeZones, convertDeprecatedTimeZoneId } from 'corvane-utils';
import type { TFunction } from 'i18next';
import { describeTimeZone } from '#web/service/timeZone/index.ts';

export type TimeZoneMismatch = { deviceTimeZoneId: string; mailTimeZoneDisplayName: string };

type CheckResult =
  | { type: 'unchanged' | 'matchesMail'; deviceTimeZoneId: string }
  | ({ type: 'mismatched' } & TimeZoneMismatch);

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
