import type { TFunction } from 'i18next';
import type { PageParams, PreferencePageParams } from '#common/pageParams/index.ts';
import type { HostSession, HostWindow } from '../host/index.ts';
import { getAppName } from '../utils/translation.ts';
import type { SecureWindowFactory } from './createSecureWindow.ts';
import { getPageUrl, setAppViewParams } from './pageUrl.ts';

/** The window in which a user sets the application up; there is at most one. */
export interface PreferenceWindowController {
  /** Opens the window, or brings the open one to the front. */
  show(support: Omit<PreferencePageParams, keyof PageParams>): Promise<void>;
}

export function createPreferenceWindowController({
  createWindow,
  createIsolatedRendererSession,
  getPageParams,
  t,
}: {
  createWindow: SecureWindowFactory;
  createIsolatedRendererSession: (partition: string) => HostSession;
  getPageParams: () => PageParams;
  t: TFunction;
}): PreferenceWindowController {
  let opened: Promise<HostWindow> | undefined;

  async function create(): Promise<HostWindow> {
    const { partition } = createIsolatedRendererSession('isolated-window-preference');
    const window = await createWindow(
      {
        width: 284,
        height: 205,
        title: t('desktop.preference.title', { name: getAppName(t) }),
        partition,
        backgroundColor: '#f6f6f6',
        fullscreenable: false,
        minimizable: false,
        maximizable: false,
        resizable: false,
      },
      { bridge: true },
    );
    window.on('closed', () => {
      opened = undefined;
    });
    window.on('readyToShow', () => void window.show());
    return window;
  }

  return {
    async show(support) {
      if (opened) {
        await (await opened).show();
        return;
      }
      opened = create();
      try {
        const params: PreferencePageParams = { ...getPageParams(), ...support };
        const window = await opened;
        await window.loadUrl(
          setAppViewParams({ url: getPageUrl('preferenceWindow'), params }).href,
        );
      } catch (error) {
        opened = undefined;
        throw error;
      }
    },
  };
}
