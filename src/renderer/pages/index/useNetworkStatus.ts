import { useEffect, useState } from 'react';
import type { ConnectionStatus } from '#common/bridge/networkConnectStatus.ts';
import { norvo } from '../../norvo.ts';

/** Whether the mail service can be reached. */
export function useNetworkStatus(): ConnectionStatus {
  const [status, setStatus] = useState<ConnectionStatus>('unknown');

  useEffect(() => {
    const { networkConnectStatus } = norvo;
    let hasHeardNews = false;
    const stop = networkConnectStatus.on('onNetworkStatusChange', (_event, change) => {
      hasHeardNews = true;
      setStatus(change.status);
    });
    void networkConnectStatus.getNetworkStatus().then((current) => {
      // A response that was overtaken by a change is old.
      if (!hasHeardNews) setStatus(current);
    });
    return () => {
      hasHeardNews = true;
      stop();
    };
  }, []);

  return status;
}
