import type { SdkDeps } from '../base/sdkDeps.ts';

export function createSettingsSDK(deps: SdkDeps) {
  return {
    grayConfig: deps.grayConfig,
  };
}

export type SettingsSDK = ReturnType<typeof createSettingsSDK>;
