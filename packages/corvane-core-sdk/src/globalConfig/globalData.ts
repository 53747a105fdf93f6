import type { SettingsV2Store } from '../settings/settingsV2/createSettingsV2Store.ts';
import type { GlobalConfigSDK } from './createGlobalConfigSDK.ts';
import type { GlobalData, SystemEnv, UserImmutableSettings } from './records.ts';

interface Targets {
  globalConfigSDK: GlobalConfigSDK;
  settingsSDK: { settingsV2: SettingsV2Store };
}

export function seedGlobalData(
  { globalConfigSDK, settingsSDK }: Targets,
  { environment, userProfile, userSettings, domainConfig }: GlobalData,
): void {
  globalConfigSDK.getSystemEnvRM().setInitValue(environment);
  globalConfigSDK.getUserSettingRM().setInitValue(userProfile);
  if (userSettings) {
    settingsSDK.settingsV2.setCachedValue(userSettings);
    globalConfigSDK.getUserImmutableSettingsRM().setInitValue(pickImmutable(userSettings));
  }
  globalConfigSDK.getDomainConfigRM().setInitValue(domainConfig);
}

/** Merges the service's start-up data into models that were seeded from a cached copy. */
export function mergeFreshGlobalData(
  { globalConfigSDK, settingsSDK }: Targets,
  { environment, userProfile, userSettings, domainConfig }: GlobalData,
): void {
  const env = globalConfigSDK.getSystemEnvRM();
  env.setInitValue(mergeEnvironment(env.value.env, environment));
  globalConfigSDK.getUserSettingRM().mergeFresh(userProfile);
  if (userSettings) {
    settingsSDK.settingsV2.fillMissingCachedValues(userSettings);
    const immutable = globalConfigSDK.getUserImmutableSettingsRM();
    immutable.setInitValue({ ...pickImmutable(userSettings), ...immutable.value.data });
  }
  const domain = globalConfigSDK.getDomainConfigRM();
  domain.setInitValue({ ...domainConfig, ...domain.value.domainConfig });
}

function mergeEnvironment(current: SystemEnv, fresh: SystemEnv): SystemEnv {
  return {
    ...current,
    ...fresh,
    longConfig: { ...current.longConfig, ...fresh.longConfig },
    booleanConfig: { ...current.booleanConfig, ...fresh.booleanConfig },
    booleanConfigV2: { ...current.booleanConfigV2, ...fresh.booleanConfigV2 },
    stringConfig: { ...current.stringConfig, ...fresh.stringConfig },
  };
}

function pickImmutable({
  enableCheckMailFromOtherAccounts,
}: Readonly<Record<string, unknown>>): UserImmutableSettings {
  return typeof enableCheckMailFromOtherAccounts === 'boolean'
    ? { enableCheckMailFromOtherAccounts }
    : {};
}
