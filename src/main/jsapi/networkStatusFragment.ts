import { BridgeFragment } from 'desktop-bridge';
import type { NetworkConnectStatusContract } from '#common/bridge/networkConnectStatus.ts';
import type { ConnectionStatusManager } from '../service/networkStatus/index.ts';

/** Tells pages whether the mail service can be reached. */
export function createNetworkStatusFragment({
  onNetworkStatusChange,
  getNetworkStatus,
}: Pick<
  ConnectionStatusManager,
  'onNetworkStatusChange' | 'getNetworkStatus'
>): BridgeFragment<NetworkConnectStatusContract> {
  const fragment = new BridgeFragment<NetworkConnectStatusContract>('networkConnectStatus', {
    getNetworkStatus,
  });
  onNetworkStatusChange((status) => fragment.send('onNetworkStatusChange', { status }));
  return fragment;
}
