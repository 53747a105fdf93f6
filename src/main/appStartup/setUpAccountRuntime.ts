import type { BridgeModule } from 'desktop-bridge';
import type { DesktopHost } from '../host/index.ts';
import { createEventDispatcher } from '../jsapi/eventDispatcherFragment.ts';
import { createNetworkStatusFragment } from '../jsapi/networkStatusFragment.ts';
import {
  type AccountInstance,
  type AccountInstancesController,
  createAccountFragments,
  createAccountInstances,
  getAccountInstance,
} from '../service/accountInstance/index.ts';
import {
  type ConnectionStatusManager,
  createConnectionStatusManager,
} from '../service/networkStatus/index.ts';
import { createRequestClientFragment } from '../service/requestClient/index.ts';
import type { LocalStores } from '../service/storage/index.ts';

/** Creates the registry of running accounts and their bridge fragments. */
export function setUpAccountRuntime({
  host,
  bridge,
  stores,
  userAgent,
  announceAccountList,
  onAccountStarted,
}: {
  host: DesktopHost;
  bridge: BridgeModule;
  stores: LocalStores;
  userAgent: string;
  announceAccountList(): void;
  onAccountStarted(account: AccountInstance): void;
}): { accounts: AccountInstancesController; connections: ConnectionStatusManager } {
  const connections = createConnectionStatusManager(host.network);
  const { fragment: eventDispatcher, dispatchRuntimeGlobalDataAvailable } = createEventDispatcher();
  const accounts = createAccountInstances({
    stores,
    userAgent,
    session: host.session(),
    createAccountConnection: connections.createAccountConnection,
    dispatchRuntimeGlobalDataAvailable,
    // Names and pictures in the list come from there.
    onRuntimeStartupDataChanged: announceAccountList,
    onAccountStarted,
  });
  const fragments = [
    eventDispatcher,
    createNetworkStatusFragment(connections),
    createRequestClientFragment({
      getAccountInstance: (accountId) => getAccountInstance(accounts, accountId),
    }),
    ...createAccountFragments(accounts),
  ];
  for (const fragment of fragments) bridge.registerFragment(fragment);
  return { accounts, connections };
}
