import {
  calculateServerAbilityValues,
  type SafeTimeZoneInfo,
  ServerVersionAbilityConfig,
} from 'corvane-utils';
import {
  type AccountTimeZoneSettings,
  resolveAccountTimeZone,
} from '../login/resolveAccountTimeZone.ts';

/** How a mail file is shown: as the account's person is used to it. */
export interface PreviewEmlDisplayConfig {
  timeZone: SafeTimeZoneInfo;
  attachmentPosition: string;
}

/** Reads from an account's settings how a mail file is shown at a given time. */
export function resolvePreviewEmlDisplayConfig({
  timeZone,
  timeZoneIdV2,
  attachmentPosition = 'BOTTOM',
  serviceVersion,
  now,
}: AccountTimeZoneSettings & {
  attachmentPosition?: string | undefined;
  serviceVersion: string;
  now: number;
}): PreviewEmlDisplayConfig {
  const { timeZoneV2Setting } = calculateServerAbilityValues({
    version: serviceVersion,
    serverVersionAbilityConfig: ServerVersionAbilityConfig,
  });
  return {
    timeZone: resolveAccountTimeZone({ timeZone, timeZoneIdV2 }, timeZoneV2Setting, now),
    attachmentPosition,
  };
}
