import { getReactiveValueUntil } from 'corvane-utils';
import type { SystemEnv, UserSetting } from '../globalConfig/records.ts';
import type { SystemEnvReactiveModel } from '../globalConfig/seededModels.ts';
import type { UserSettingReactiveModel } from '../globalConfig/UserSettingReactiveModel.ts';

type UserSettingSource = { getUserSettingRM(): UserSettingReactiveModel };

/** Waits for the start-up data. */
export async function getSystemEnv(deps: {
  getSystemEnvRM(): SystemEnvReactiveModel;
}): Promise<SystemEnv> {
  const model = deps.getSystemEnvRM();
  await getReactiveValueUntil(model, ({ inited }) => inited);
  return model.value.env;
}

/** Waits for the start-up data, which always has the account's addresses. */
export async function getUserSettingFieldWithDeps<Key extends keyof UserSetting>(
  deps: UserSettingSource,
  key: Key,
): Promise<UserSetting[Key]> {
  const model = deps.getUserSettingRM();
  await getReactiveValueUntil(model, ({ inited }) => inited);
  return model.value.userSetting[key] as UserSetting[Key];
}

/** For values that may be missing without harm. */
export function getUserSettingFieldSyncWithDeps<Key extends keyof UserSetting>(
  deps: UserSettingSource,
  key: Key,
): Partial<UserSetting>[Key] {
  return deps.getUserSettingRM().value.userSetting[key];
}
