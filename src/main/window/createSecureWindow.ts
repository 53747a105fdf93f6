import { type BridgeModule, createBridgeStartScript } from 'desktop-bridge';
import { desktopBridgeConfig } from '../../common/bridge/index.ts';
import type { DesktopHost, HostWindow, HostWindowOptions } from '../host/index.ts';

/** Creates a hidden window whose page is sandboxed; without a bridge it reaches nothing of ours. */
export type SecureWindowFactory = (
  options: Omit<HostWindowOptions, 'startScript'>,
  access: { bridge: boolean },
) => Promise<HostWindow>;

/** Windows for the application's own pages, connected to the bridge, and for pages of others. */
export function createSecureWindowFactory(
  host: Pick<DesktopHost, 'createWindow'>,
  bridge: BridgeModule,
  currentWindow: { add(window: HostWindow): void },
): SecureWindowFactory {
  const startScript = createBridgeStartScript(desktopBridgeConfig);
  return async (options, access) => {
    if (!access.bridge) return host.createWindow(options);
    const window = await host.createWindow({ ...options, startScript });
    window.on('closed', bridge.connectPage(window));
    currentWindow.add(window);
    return window;
  };
}
