import type { ServerAbility } from 'corvane-core-sdk';
import { useCallback, useSyncExternalStore } from 'react';
import { useCoreSDK } from '../host/coreSDK.tsx';

/** What the account's server version supports; follows fresher start-up data. */
export function useServerAbility(): ServerAbility {
  const { globalConfigSDK, getServerAbility } = useCoreSDK();
  const subscribe = useCallback(
    (notify: () => void) => globalConfigSDK.getSystemEnvRM().onUpdate(notify),
    [globalConfigSDK],
  );
  return useSyncExternalStore(subscribe, getServerAbility);
}
