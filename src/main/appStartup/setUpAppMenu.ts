import { debounceAsyncCall } from 'corvane-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { AppMenuContract } from '#common/bridge/appMenu.ts';
import { clearCacheWithConfirm } from '../clearCache/clearCacheWithConfirm.ts';
import {
  createPreferenceFragment,
  type DesktopSwitches,
} from '../preference/preferenceFragment.ts';
import { createIsolatedRendererSession } from '../protocol/index.ts';
import { createPreferenceWindowController } from '../window/preferenceWindow.ts';
import type { Services } from './services.ts';

/** Wires what a user does with the application itself: set it up and clear its cache. */
export function setUpAppMenu({
  host,
  resources,
  createWindow,
  mainWindow,
  appLanguage,
  bridge,
  cacheCleanup,
}: Services): void {
  const { t, getPageParams } = appLanguage;
  const preferenceWindow = createPreferenceWindowController({
    createWindow,
    createIsolatedRendererSession: (partition) =>
      createIsolatedRendererSession(host, resources, partition),
    getPageParams,
    t,
  });
  // Linux desktops leave both to their own settings.
  const switches: DesktopSwitches = {};

  const appMenu = new BridgeFragment<AppMenuContract>('appMenu', {
    getEntries: () => [{ type: 'normal', key: 'showPreferenceWindow', label: 'Preferences' }],
    activate: () =>
      preferenceWindow.show({ supportOpenAtLogin: false, supportHideStatusBarIcon: false }),
    showPreferenceWindow: () =>
      preferenceWindow.show({
        supportOpenAtLogin: 'openAtLogin' in switches,
        supportHideStatusBarIcon: 'hideStatusBarIcon' in switches,
      }),
    // One question at a time, however often it is requested.
    clearCache: debounceAsyncCall({
      asyncFn: () =>
        clearCacheWithConfirm({ host, parent: mainWindow.getHostWindow(), cacheCleanup, t }),
    }),
  });
  bridge.registerFragment(appMenu);
  bridge.registerFragment(createPreferenceFragment(appLanguage, switches));
}
