import type { DesktopBridgeConfig } from 'desktop-bridge';

export type { DesktopBridge } from './desktopBridge.ts';

/** The name under which a page finds its end of the bridge. */
export const BRIDGE_NAMESPACE = 'NorVo';

export const BridgeChannel = {
  /** A page calls a method and gets its response. */
  invokeMain: 'norvo:invoke-main',
  /** A page begins to listen to an event. */
  subscribe: 'norvo:subscribe',
  /** The main process sends an event to a page. */
  sendToRemote: 'norvo:send-to-remote',
} as const;

export const desktopBridgeConfig: DesktopBridgeConfig = {
  globalName: BRIDGE_NAMESPACE,
  channels: BridgeChannel,
};
