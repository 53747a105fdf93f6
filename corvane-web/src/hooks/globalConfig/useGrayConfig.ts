import type { SettingsSDK, SwitchValues } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { useCallback } from 'react';
import { useCoreSDK } from '../host/coreSDK.tsx';
import { useAsyncResult } from '../resources/useAsyncResult.ts';

export interface GrayConfigStatus {
  initialized: boolean;
  result?: EitherResult<SwitchValues>;
}

const noSwitches: SwitchValues = {};

async function loadGrayConfig(settingsSDK: SettingsSDK): Promise<EitherResult<SwitchValues>> {
  try {
    return await settingsSDK.grayConfig.get();
  } catch (thrown) {
    return err({
      code: GlobalErrCode.GLOBAL_GRAY_CONFIG_REQUEST_FAILED,
      reason: 'Failed to load gray config.',
      cause: thrown instanceof Error ? thrown : undefined,
    });
  }
}

/** The account's staged-rollout switches; never those of a previous account. */
export function useGrayConfigWithStatus(): GrayConfigStatus {
  const { settingsSDK } = useCoreSDK();
  const { result } = useAsyncResult(useCallback(() => loadGrayConfig(settingsSDK), [settingsSDK]));
  return { initialized: Boolean(result), result };
}

/** Empty while loading and after a failure, so that every switch reads as off. */
export function useGrayConfig(): SwitchValues {
  const { result } = useGrayConfigWithStatus();
  return result?.isOk() ? result.value : noSwitches;
}
