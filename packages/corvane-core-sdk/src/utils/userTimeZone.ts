import {
  calculateServerAbilityValues,
  resolveAccountTimeZone,
  type SafeTimeZoneInfo,
  ServerVersionAbilityConfig,
} from 'corvane-utils';
import type { SystemEnvReactiveModel } from '../globalConfig/seededModels.ts';
import type { UserSettingReactiveModel } from '../globalConfig/UserSettingReactiveModel.ts';
import { getSystemEnv, getUserSettingFieldWithDeps } from './readConfig.ts';

interface Deps {
  getUserSettingRM(): UserSettingReactiveModel;
  getSystemEnvRM(): SystemEnvReactiveModel;
}

/** The account's time zone, in which a user's days begin and end. */
export function getUserTimeZone(deps: Deps): SafeTimeZoneInfo {
  const { timeZoneV2Setting } = calculateServerAbilityValues({
    version: deps.getSystemEnvRM().value.env.serviceVersion,
    serverVersionAbilityConfig: ServerVersionAbilityConfig,
  });
  return resolveAccountTimeZone(deps.getUserSettingRM().value.userSetting, timeZoneV2Setting);
}

/** Waits for the start-up data. */
export async function loadUserTimeZone(deps: Deps): Promise<SafeTimeZoneInfo> {
  await Promise.all([getSystemEnv(deps), getUserSettingFieldWithDeps(deps, 'timeZone')]);
  return getUserTimeZone(deps);
}
