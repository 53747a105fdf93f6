import { useObservable } from 'corvane-component';
import { observable } from 'corvane-utils';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useOptionalCoreSDK } from './coreSDK.tsx';

const neverFailed = observable(false);

/** For what failed to load: loads it again once the account's service can be reached again. */
export function useRetryWhenOnline(retry: (() => unknown) | undefined): void {
  const isOffline = useObservable(useOptionalCoreSDK()?.isSyncFailed ?? neverFailed);
  const wasOffline = useRef(isOffline);
  const retryNow = useEffectEvent(() => void retry?.());
  useEffect(() => {
    if (wasOffline.current && !isOffline) retryNow();
    wasOffline.current = isOffline;
  }, [isOffline]);
}
