import {
  type BridgeFragment,
  BridgeModule,
  type BridgePage,
  type BridgeProvider,
  createBridgeClient,
} from 'desktop-bridge';
import { BridgeChannel, type DesktopBridge } from '../../../src/common/bridge/index.ts';

type Handler = Parameters<BridgePage['messages']['handle']>[1];

/** Gives the way of a page to a fragment; what crosses is copied, as between two processes. */
export function openPage(fragment: BridgeFragment) {
  const bridge = new BridgeModule(BridgeChannel);
  bridge.registerFragment(fragment);
  const handlers = new Map<string, Handler>();
  const page: BridgePage = {
    id: 1,
    messages: {
      handle: (channel, handler) => handlers.set(channel, handler),
      send: () => undefined,
    },
  };
  bridge.connectPage(page);
  const provider: BridgeProvider = {
    async invoke(namespace, method, args) {
      const handle = handlers.get(BridgeChannel.invokeMain);
      const response = handle?.({ sender: page }, namespace, method, ...structuredClone(args));
      return structuredClone(await response);
    },
    on: () => () => undefined,
  };
  return createBridgeClient<DesktopBridge>(provider);
}
