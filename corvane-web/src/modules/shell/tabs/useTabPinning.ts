import { useCallback, useEffect, useState } from 'react';
import type { TabPinnedStatusApi } from './tabPinnedStatus.ts';

type PinningOptions = { tabPinnedStatusApi: TabPinnedStatusApi | undefined };

/** Both members are undefined while pinning is switched off. */
export function useTabPinnedStatus({ tabPinnedStatusApi }: PinningOptions) {
  const [pinnedStatus, setStatus] = useState(() => tabPinnedStatusApi?.getPinnedStatus());

  useEffect(() => {
    const read = () => setStatus(tabPinnedStatusApi?.getPinnedStatus());
    read();
    return tabPinnedStatusApi?.onPinnedStatusChange(read);
  }, [tabPinnedStatusApi]);

  return { pinnedStatus, setPinnedStatus: tabPinnedStatusApi?.setPinnedStatus };
}

export function useTabPinnedOperation({
  isTabExist,
  openTab,
  tabPinnedStatusApi,
}: PinningOptions & {
  isTabExist: (tab: { moduleType: string }) => boolean;
  openTab: (moduleType: string) => void;
}) {
  const { pinnedStatus, setPinnedStatus } = useTabPinnedStatus({ tabPinnedStatusApi });
  const pinTab = useCallback(
    (moduleType: string) => {
      if (!isTabExist({ moduleType })) openTab(moduleType);
      setPinnedStatus?.(moduleType, true);
    },
    [isTabExist, openTab, setPinnedStatus],
  );
  const unpinTab = useCallback(
    (moduleType: string) => setPinnedStatus?.(moduleType, false),
    [setPinnedStatus],
  );
  return { pinTab, unpinTab, pinnedStatus };
}
