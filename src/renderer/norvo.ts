import { createBridgeClient, readBridgeProvider } from 'desktop-bridge';
import { BRIDGE_NAMESPACE, type DesktopBridge } from '#common/bridge/index.ts';

/** Looked up on each use, so that a test can install its own provider. */
function getProvider() {
  const provider = readBridgeProvider(BRIDGE_NAMESPACE);
  if (!provider) throw new Error(`Namespace[${BRIDGE_NAMESPACE}] not found in current context`);
  return provider;
}

/** The pages' client for the main process. */
export const norvo = createBridgeClient<DesktopBridge>({
  invoke: (namespace, method, args) => getProvider().invoke(namespace, method, args),
  on: (namespace, eventName, listener) => getProvider().on(namespace, eventName, listener),
});
