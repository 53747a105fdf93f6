import { createBridgeClient, readBridgeProvider } from 'desktop-bridge';
import { BRIDGE_NAMESPACE, type DesktopBridge } from '../common/bridge/index.ts';

const provider = readBridgeProvider(BRIDGE_NAMESPACE);
if (!provider) throw new Error(`Namespace[${BRIDGE_NAMESPACE}] not found in current context`);

/** The way of the application's pages to the main process. */
export const norvo = createBridgeClient<DesktopBridge>(provider);
