import { bindDeps } from '../base/bindDeps.ts';
import { keepModel } from '../base/keepModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { createBlackWhiteListSDK } from './blackWhiteList/createBlackWhiteListSDK.ts';
import { SendersInfoReactiveModel } from './sendersInfo/SendersInfoReactiveModel.ts';
import { createSettingsV2Store } from './settingsV2/createSettingsV2Store.ts';
import { createSignaturesSDK } from './signatures/createSignaturesSDK.ts';
import { getEmailActiveIdentityDetail } from './smime/getEmailActiveIdentityDetail.ts';

export function createSettingsSDK(deps: SdkDeps) {
  return {
    grayConfig: deps.grayConfig,
    settingsV2: createSettingsV2Store(deps),
    ...createBlackWhiteListSDK(deps),
    ...createSignaturesSDK(deps),
    ...bindDeps(deps, { getEmailActiveIdentityDetail }),
    getSendersInfoRM: keepModel(deps, () => new SendersInfoReactiveModel(deps)),
  };
}

export type SettingsSDK = ReturnType<typeof createSettingsSDK>;
