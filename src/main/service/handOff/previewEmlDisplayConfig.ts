import {
  type AccountTimeZoneSettings,
  calculateServerAbilityValues,
  resolveAccountTimeZone,
  type SafeTimeZoneInfo,
  ServerVersionAbilityConfig,
} from 'corvane-utils';
import { z } from 'zod';
import type { RuntimeStartupData } from '#common/bridge/globalData.ts';

/** How a mail file is shown: as the account's user is used to it. */
export interface PreviewEmlDisplayConfig {
  timeZone: SafeTimeZoneInfo;
  attachmentPosition: string;
}

const profile = z.object({
  timeZone: z.object({ id: z.string(), offset: z.coerce.number() }).optional().catch(undefined),
  timeZoneIdV2: z.string().optional().catch(undefined),
});
const position = z.string().optional().catch(undefined);

/** Picks from an account's start-up data what decides how it shows mail files. */
export function readDisplaySettings({ userProfile, userSettings }: RuntimeStartupData) {
  return {
    ...profile.parse(userProfile),
    attachmentPosition: position.parse(userSettings?.attachmentPosition),
  };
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
