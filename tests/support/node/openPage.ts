/*
 * Plays the page's side of the desktop bridge within one process. The bridge registers its
 * handlers on a page object, and calls look them up by channel and run them directly. `openPage`
 * puts the typed client on top, with events flowing from the bridge through `push` to the client's
 * listeners.
 */
import {
  type BridgeFragment,
  BridgeModule,
  type BridgePage,
  createBridgeClient,
} from 'desktop-bridge';
import { BridgeChannel, type DesktopBridge } from '../../../src/common/bridge/index.ts';
import { createBridgeEvents } from '../common/createBridgeEvents.ts';

type Handler = Parameters<BridgePage['messages']['handle']>[1];

/** Connects a page without a window. Values are copied, as they are between two processes. */
export function connectPage(
  bridge: BridgeModule,
  push: (namespace: string, eventName: string, ...args: unknown[]) => void,
) {
  const handlers = new Map<string, Handler>();
  const page: BridgePage = {
    id: 1,
    messages: {
      handle: (channel, handler) => handlers.set(channel, handler),
      send: (_channel, namespace, eventName, ...args) =>
        push(String(namespace), String(eventName), ...structuredClone(args)),
    },
  };
  bridge.connectPage(page);
  // Cloning makes a value that can't be cloned, such as a function, fail here too. A channel
  // without a handler yields undefined instead of an error.
  const call = (channel: string, ...args: unknown[]) =>
    handlers.get(channel)?.({ sender: page }, ...structuredClone(args));
  return {
    invoke: async (namespace: string, method: string, args: readonly unknown[]) =>
      structuredClone(await call(BridgeChannel.invokeMain, namespace, method, ...args)),
    subscribe: (namespace: string, eventName: string) =>
      void call(BridgeChannel.subscribe, namespace, eventName),
  };
}

/** Returns a page's bridge client for a whole bridge or for a single fragment. */
export function openPage(target: BridgeModule | BridgeFragment) {
  const bridge = target instanceof BridgeModule ? target : new BridgeModule(BridgeChannel);
  if (!(target instanceof BridgeModule)) bridge.registerFragment(target);
  // The callback and `page` need each other, so it must not run before the next statement has
  // assigned `page`.
  const events = createBridgeEvents((namespace, eventName) => page.subscribe(namespace, eventName));
  const page = connectPage(bridge, events.emit);
  return createBridgeClient<DesktopBridge>({ invoke: page.invoke, on: events.on });
}
