import type { RequestClient } from 'corvane-request-routes';
import { jsonParse } from 'corvane-spec';
import { getUtcOffsetMinutes } from 'corvane-utils';
import { z } from 'zod';
import type { RuntimeStartupData } from '#common/bridge/globalData.ts';

export type StartupDataChange = (data: RuntimeStartupData) => RuntimeStartupData;

const fields = z.record(z.string(), z.unknown());
const profileSave = z.object({ allSettings: z.string() });
const settingsV2Save = z.object({ settings: fields });

/** The first-generation time zone is saved as an id and read as a record. */
function deriveTimeZone(id: unknown, previous: unknown) {
  const minutes = typeof id === 'string' ? getUtcOffsetMinutes(Date.now(), id) : undefined;
  if (!minutes?.isOk()) return {};
  return { timeZone: { ...fields.safeParse(previous).data, id, offset: minutes.value * 60_000 } };
}

function toChange(key: string, parameters: unknown): StartupDataChange | undefined {
  if (key === 'SettingGeneralUpdateSettings') {
    const json = jsonParse(profileSave.safeParse(parameters).data?.allSettings ?? '');
    const saved = (json.isOk() && fields.safeParse(json.value).data) || {};
    return ({ userProfile, ...data }) => ({
      ...data,
      userProfile: {
        ...userProfile,
        ...saved,
        ...deriveTimeZone(saved.timeZoneId, userProfile.timeZone),
      },
    });
  }
  if (key === 'SettingsV2UpdateSettings') {
    const saved = Object.entries(settingsV2Save.safeParse(parameters).data?.settings ?? {});
    return ({ userSettings = {}, ...data }) => ({
      ...data,
      // Pages never refresh a value that they were started with, so no new key is added.
      userSettings: {
        ...userSettings,
        ...Object.fromEntries(saved.filter(([name]) => name in userSettings)),
      },
    });
  }
  return undefined;
}

/**
 * Reports each setting that the service has saved as a change to the start-up data. Without it, a
 * reloaded page or the next start would first show the previous theme, widths and time zone.
 */
export function followSavedSettings(
  client: RequestClient,
  onSaved: (change: StartupDataChange) => Promise<void>,
): RequestClient {
  return {
    ...client,
    async request(key, parameters) {
      const result = await client.request(key, parameters);
      const change = result.isOk() && toChange(key, parameters);
      if (change) await onSaved(change);
      return result;
    },
  };
}
