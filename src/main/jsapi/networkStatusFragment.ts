/*
 * Offers pages the connection state in two ways: they can ask for the current values, and changes
 * are pushed to them as events. Both subscriptions start when the fragment is created and are not
 * ended here.
 */
import { BridgeFragment } from 'desktop-bridge';
import type { NetworkConnectStatusContract } from '#common/bridge/networkConnectStatus.ts';
import type { ConnectionStatusManager } from '../service/networkStatus/index.ts';

/** Tells pages whether the mail service can be reached. */
export function createNetworkStatusFragment({
  onNetworkStatusChange,
  getNetworkStatus,
  unreachableAccountIds,
}: Pick<
  ConnectionStatusManager,
  'onNetworkStatusChange' | 'getNetworkStatus' | 'unreachableAccountIds'
>): BridgeFragment<NetworkConnectStatusContract> {
  const fragment = new BridgeFragment<NetworkConnectStatusContract>('networkConnectStatus', {
    getNetworkStatus,
    getUnreachableAccountIds: unreachableAccountIds.getValue,
  });
  // The listener ignores its argument and reads the value again, so a pushed list comes from the
  // same getter that answers getUnreachableAccountIds.
  unreachableAccountIds.subscribe(() =>
    fragment.send('onUnreachableAccountsChange', unreachableAccountIds.getValue()),
  );
  onNetworkStatusChange((status) => fragment.send('onNetworkStatusChange', { status }));
  return fragment;
}
