import { type BridgeModule, createBridgeStartScript } from 'desktop-bridge';
import { desktopBridgeConfig } from '#common/bridge/index.ts';
import type { DesktopHost, HostWindow, HostWindowOptions } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { recoverFromCrashes } from './recoverFromCrashes.ts';

const logger = getLogger('renderer');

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
  /** Opens a URL that one of our pages leads to. */
  openLink: (url: string) => void,
  /** Asks whether to reload a page that keeps crashing. */
  confirmReload: (window: HostWindow) => Promise<boolean>,
): SecureWindowFactory {
  const startScript = createBridgeStartScript(desktopBridgeConfig);
  return async (options, access) => {
    const window = await host.createWindow(access.bridge ? { ...options, startScript } : options);
    recoverFromCrashes(window, () => confirmReload(window));
    if (!access.bridge) return window;
    window.on('pageError', (description) =>
      logger.error(`uncaught in window ${window.id}: ${description}`),
    );
    window.on('closed', bridge.connectPage(window));
    currentWindow.add(window);
    openLinksElsewhere(window, openLink);
    return window;
  };
}

/** The main process alone decides which page stands beside a bridge: links lead out of the window. */
function openLinksElsewhere(window: HostWindow, openLink: (url: string) => void): void {
  window.on('openWindow', openLink);
  window.on('navigate', (url) => {
    openLink(url);
    return false;
  });
}
