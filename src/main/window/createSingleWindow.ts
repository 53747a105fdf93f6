import type { HostWindow, HostWindowOptions } from '../host/index.ts';
import type { AppLanguage } from '../preference/appLanguage.ts';
import type { SecureWindowFactory } from './createSecureWindow.ts';
import { getPageUrl, type PageName, setAppViewParams } from './pageUrl.ts';

/** A window of which there is at most one. */
export interface SingleWindow {
  /** Opens the window, or brings the open one to the front and ignores `params`. */
  show(params?: object): Promise<void>;
  close(): Promise<void>;
  onClosed(listener: () => void): void;
}

/** A small window of fixed size, with its own title bar like the main window. */
export const dialogWindowOptions = {
  frame: false,
  fullscreenable: false,
  minimizable: false,
  maximizable: false,
  resizable: false,
} as const;

export function createSingleWindow({
  createWindow,
  page,
  getOptions,
  getPageParams,
  appLanguage,
}: {
  createWindow: SecureWindowFactory;
  page: PageName;
  /** The title of an open window follows its changes. */
  appLanguage?: Pick<AppLanguage, 'onChange'>;
  getOptions(): HostWindowOptions;
  getPageParams(): object;
}): SingleWindow {
  const closedListeners: (() => void)[] = [];
  let opened: Promise<HostWindow> | undefined;

  async function open(params: object): Promise<HostWindow> {
    const window = await createWindow(getOptions(), { bridge: true });
    window.on('closed', () => {
      opened = undefined;
      for (const listener of closedListeners) listener();
    });
    window.on('readyToShow', () => void window.show());
    try {
      await window.loadUrl(setAppViewParams({ url: getPageUrl(page), params }).href);
    } catch (error) {
      // Whoever closes the window while it loads needs no message.
      if (window.isDestroyed) return window;
      await window.destroy();
      throw error;
    }
    return window;
  }

  appLanguage?.onChange(async () => {
    const window = await opened?.catch(() => undefined);
    await window?.setTitle(getOptions().title ?? '');
  });

  return {
    async show(params) {
      if (opened) return (await opened).show();
      const opening = open({ ...getPageParams(), ...params });
      opened = opening;
      await opening.catch((error) => {
        if (opened === opening) opened = undefined;
        throw error;
      });
    },
    close: async () => (await opened)?.destroy(),
    onClosed: (listener) => void closedListeners.push(listener),
  };
}
