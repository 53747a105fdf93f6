import type { SettingsSDK, SwitchValues } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import { useEffect, useState } from 'react';
import { useCoreSDK } from '../host/coreSDK.tsx';

export interface GrayConfigStatus {
  initialized: boolean;
  result?: EitherResult<SwitchValues>;
}

const initialStatus: GrayConfigStatus = { initialized: false };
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
  const [loaded, setLoaded] = useState<{ settingsSDK: SettingsSDK; status: GrayConfigStatus }>();

  useEffect(() => {
    let isCurrent = true;
    void loadGrayConfig(settingsSDK).then((result) => {
      if (isCurrent) setLoaded({ settingsSDK, status: { initialized: true, result } });
    });
    return () => {
      isCurrent = false;
    };
  }, [settingsSDK]);

  return loaded?.settingsSDK === settingsSDK ? loaded.status : initialStatus;
}

/** Empty while loading and after a failure, so that every switch reads as off. */
export function useGrayConfig(): SwitchValues {
  const { result } = useGrayConfigWithStatus();
  return result?.isOk() ? result.value : noSwitches;
}
