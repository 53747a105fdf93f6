import { useEffect, useState } from 'react';
import type { ConnectionStatus } from '#common/bridge/networkConnectStatus.ts';
import { norvo } from '../../norvo.ts';

/** Whether the mail service can be reached. While disabled, it keeps its last value. */
export function useNetworkConnectStatus(
  { enabled }: { enabled?: boolean } = { enabled: true },
): ConnectionStatus {
  const [status, setStatus] = useState<ConnectionStatus>('unknown');

  useEffect(() => {
    if (!enabled) return;
    const { networkConnectStatus } = norvo;
    let acceptsSnapshot = true;
    const unsubscribe = networkConnectStatus.on('onNetworkStatusChange', (_event, change) => {
      acceptsSnapshot = false;
      setStatus(change.status);
    });
    void networkConnectStatus.getNetworkStatus().then((current) => {
      if (acceptsSnapshot) setStatus(current);
    });
    return () => {
      acceptsSnapshot = false;
      unsubscribe();
    };
  }, [enabled]);

  return status;
}
