import type { BaseDeps } from '../base/baseDeps.ts';
import { bindDeps } from '../base/bindDeps.ts';
import { keepModel } from '../base/keepModel.ts';
import { AccessPolicyReactiveModel } from './AccessPolicyReactiveModel.ts';
import { DiskQuotaModel } from './DiskQuotaModel.ts';
import { FeaturesReactiveModel } from './FeaturesReactiveModel.ts';
import { OrganizationSettingsReactiveModel } from './OrganizationSettingsReactiveModel.ts';
import {
  DomainConfigReactiveModel,
  SystemEnvReactiveModel,
  UserImmutableSettingsReactiveModel,
} from './seededModels.ts';
import { UserSettingReactiveModel } from './UserSettingReactiveModel.ts';
import {
  getLatestUserSetting,
  updateUserSetting,
  updateUserSettingAsync,
} from './userSettingOperations.ts';

/** Each getter returns the same model for the life of the instance. */
export function createGlobalConfigSDK(
  deps: Pick<BaseDeps, 'requestClient' | 'globalEventBus' | 'isDisposed' | 'onDispose'>,
) {
  const getUserSettingRM = keepModel(deps, () => new UserSettingReactiveModel(deps));
  return {
    getUserSettingRM,
    getSystemEnvRM: keepModel(deps, () => new SystemEnvReactiveModel()),
    getDomainConfigRM: keepModel(deps, () => new DomainConfigReactiveModel()),
    getUserImmutableSettingsRM: keepModel(deps, () => new UserImmutableSettingsReactiveModel()),
    getDiskQuotaRM: keepModel(deps, () => new DiskQuotaModel(deps)),
    getFeaturesRM: keepModel(deps, () => new FeaturesReactiveModel(deps)),
    getOrganizationSettingsRM: keepModel(deps, () => new OrganizationSettingsReactiveModel(deps)),
    getAccessPolicyRM: keepModel(deps, () => new AccessPolicyReactiveModel(deps)),
    ...bindDeps(
      { ...deps, getUserSettingRM },
      { getLatestUserSetting, updateUserSetting, updateUserSettingAsync },
    ),
  };
}

export type GlobalConfigSDK = ReturnType<typeof createGlobalConfigSDK>;
