import { debounceAsyncCall } from 'corvane-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { AppMenuContract } from '../../common/bridge/appMenu.ts';
import { clearCacheWithConfirm } from '../clearCache/clearCacheWithConfirm.ts';
import type { DesktopHost } from '../host/index.ts';
import type { AppLanguage } from '../preference/appLanguage.ts';
import {
  createPreferenceFragment,
  type DesktopSwitches,
} from '../preference/preferenceFragment.ts';
import { createIsolatedRendererSession, type ResourceSource } from '../protocol/index.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';
import type { MainWindow } from '../window/mainWindow.ts';
import { createPreferenceWindowController } from '../window/preferenceWindow.ts';

/** Wires what a person does with the application itself: set it up and clear its cache. */
export function setUpAppMenu({
  host,
  resources,
  createWindow,
  mainWindow,
  appLanguage,
}: {
  host: DesktopHost;
  resources: ResourceSource;
  createWindow: SecureWindowFactory;
  mainWindow: MainWindow;
  appLanguage: AppLanguage;
}) {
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
  /** What clearing the cache deletes; each part of the application adds its own step. */
  const cacheCleanup: (() => Promise<unknown>)[] = [() => host.session().clearHttpCache()];

  const appMenu = new BridgeFragment<AppMenuContract>('appMenu', {
    showPreferenceWindow: () =>
      preferenceWindow.show({
        supportOpenAtLogin: 'openAtLogin' in switches,
        supportHideStatusBarIcon: 'hideStatusBarIcon' in switches,
      }),
    // One question at a time, however often it is asked for.
    clearCache: debounceAsyncCall({
      asyncFn: () =>
        clearCacheWithConfirm({ host, parent: mainWindow.getHostWindow(), cacheCleanup, t }),
    }),
  });
  return { cacheCleanup, fragments: [appMenu, createPreferenceFragment(appLanguage, switches)] };
}
