/*
 * Creates the callbacks for menu entries once and shares them between the application menu and the
 * tray menu, which differ only in the entries they leave without a callback. Labels are rebuilt
 * when the language changes. The tray is prepared during setup but first created after the start,
 * and its visibility feeds the quit guard and starts the unread count. Preferences can switch the
 * tray icon and opening at login where the system supports it.
 */
import { debounceAsyncCall } from 'corvane-utils';
import type { AboutPageParams } from '#common/pageParams/index.ts';
import { clearCacheWithConfirm } from '../clearCache/clearCacheWithConfirm.ts';
import { AppMenu } from '../menu/AppMenu.ts';
import { composeMenuSections } from '../menu/composeMenuSections.ts';
import { getPageLabels } from '../menu/pageLabels.ts';
import { getLogger } from '../monitor/logger.ts';
import {
  createPreferenceFragment,
  type DesktopSwitches,
} from '../preference/preferenceFragment.ts';
import { createIsolatedRendererSession } from '../protocol/index.ts';
import {
  createSetUnreadCountService,
  formatUnreadCount,
} from '../service/unreadCount/createSetUnreadCountService.ts';
import { watchUnreadCount } from '../service/unreadCount/watchUnreadCount.ts';
import { buildTrayMenuV2, type MenuCallbacks } from '../tray/buildTrayMenuV2.ts';
import { TrayManager } from '../tray/TrayManager.ts';
import { buildCommitId } from '../utils/environment.ts';
import { currentPlatform } from '../utils/platform.ts';
import { createOsFeatureSet, type OsFeatureSet } from '../utils/system/index.ts';
import { getAppName } from '../utils/translation.ts';
import { createSingleWindow, dialogWindowOptions } from '../window/createSingleWindow.ts';
import { createPreferenceWindowController } from '../window/preferenceWindow.ts';
import type { Services } from './services.ts';

const logger = getLogger('main.menu');

/** The application menu, the tray icon and the context menu of text, with the windows they open. */
export function setUpMenus(services: Services): void {
  const { host, bridge, appLanguage, t } = services;
  const os = createOsFeatureSet({
    platform: currentPlatform,
    appPath: host.app.paths.app,
    openLogsFolder: () => openFolder(services, host.app.paths.logs),
    // Where the host has no login item, setting does nothing and reading gives false.
    setOpenAtLogin: (isOn) => host.loginItem?.setOpenAtLogin(isOn),
    getOpenAtLogin: () => host.loginItem?.getOpenAtLogin() ?? false,
  });
  const actions = createActions(services, os);

  // The menu is passed as a function, so each build takes the labels of the current language. The
  // undefined comes after the spread and removes the callback for opening the main window from
  // this menu alone.
  const appMenu = new AppMenu(
    () => buildMenu({ ...actions, openMainWindow: undefined }, t),
    appLanguage.onChange,
  );
  bridge.registerFragment(appMenu.fragment);
  appMenu.init();

  const applyLanguage = () =>
    host.setLanguage(appLanguage.getPageParams().language, getPageLabels(t));
  // The listener below covers later changes only, so the present language has to be applied once
  // by hand.
  applyLanguage();
  appLanguage.onChange(applyLanguage);

  const tray = setUpTray(services, os, actions);
  const switches: DesktopSwitches = { openAtLogin: os.openAtLoginApi };
  if (os.supportHideTrayIcon) {
    // The switch says hidden while the tray says shown, so both directions are inverted: setting
    // true destroys the tray, and reading gives true while there is none. The switch exists only
    // where the icon can be hidden.
    switches.hideStatusBarIcon = {
      get: () => !tray.hasTray,
      set: (isHidden) => (isHidden ? tray.destoryTray() : tray.createTray()),
    };
  }
  bridge.registerFragment(createPreferenceFragment(appLanguage, switches));
}

function setUpTray(
  { host, accounts, events, appLanguage, quitGuard, t }: Services,
  os: OsFeatureSet,
  actions: MenuCallbacks,
): TrayManager {
  // Where an entry is supported, the spread of false adds nothing and the action stays. Where it
  // isn't, undefined replaces the action: without supportQuitInTrayMenu, quitApp is passed as
  // undefined.
  const buildTrayMenu = () =>
    buildMenu(
      {
        ...actions,
        ...(!os.supportClearCacheInTrayMenu && { clearCache: undefined }),
        ...(!os.supportOpenLogsFolderInTrayMenu && { openLogsFolder: undefined }),
        ...(!os.supportQuitInTrayMenu && { quitApp: undefined }),
      },
      t,
    );
  // Shared by the tooltip, which reads it, and the count watcher, which writes it. Empty means
  // that the tooltip shows no unread line.
  let unread = '';
  const tray = new TrayManager({
    host,
    image: os.trayIconPath,
    template: buildTrayMenu(),
    onClick: actions.openMainWindow,
    // Runs on hiding as well as showing, so the quit guard is told of both. Counting starts when
    // the tray is shown and goes on after it is hidden.
    onShownChanged(isShown) {
      quitGuard.setTrayShown(isShown);
      if (isShown) followUnreadCount();
    },
    // With no unread text, this is the application name alone. With '5', a second line follows
    // with the translated text for 5.
    getToolTip: () => getAppName(t) + (unread && `\n${t('desktop.tray.unread', { unread })}`),
    onLanguageChanged: appLanguage.onChange,
  });
  // The labels were translated when the menu was built, so a new language needs a new menu.
  appLanguage.onChange(() => tray.setMenu(buildTrayMenu()));
  events.once('started', () => tray.createTray());

  const badge = createSetUnreadCountService({
    setTrayTitle: (text) => tray.setTitle(text),
    dock: host.dock,
  });
  // The tray can be hidden and shown many times. This flag keeps it to one watcher, as a second
  // would handle each change twice.
  let isCounting = false;
  /** Counts only once something shows the count. */
  function followUnreadCount(): void {
    if (isCounting) return;
    isCounting = true;
    // The text has to be stored before the tooltip is refreshed, since getToolTip reads it from
    // the shared variable.
    watchUnreadCount({ accounts, events }, (count) => {
      badge.setUnreadCount(count);
      unread = formatUnreadCount(count);
      tray.refreshToolTip();
    });
  }
  // A dock shows the count without any tray, so counting can't wait for the tray to appear.
  if (host.dock) followUnreadCount();
  return tray;
}

/**
 * Each call below forms one section, in the order shown. Callbacks that the caller set to
 * undefined are passed on as such, which is how the two menus come to differ.
 */
function buildMenu(actions: MenuCallbacks, t: Services['t']) {
  const { openMainWindow, showPreferenceWindow, checkForUpdate, showAboutWindow } = actions;
  const { clearCache, openLogsFolder, openUserDataFolder, quitApp } = actions;
  return composeMenuSections(
    buildTrayMenuV2({ openMainWindow }, t),
    buildTrayMenuV2({ showPreferenceWindow, checkForUpdate, showAboutWindow }, t),
    buildTrayMenuV2({ clearCache, openLogsFolder, openUserDataFolder }, t),
    buildTrayMenuV2({ quitApp }, t),
  );
}

/**
 * The two windows are controlled by objects made once here, so choosing an entry in either menu
 * reaches the same controller.
 */
function createActions(services: Services, os: OsFeatureSet): MenuCallbacks {
  const { host, resources, mainWindow, updater, quitGuard, getPageParams, t } = services;
  const preferenceWindow = createPreferenceWindowController({
    ...services,
    // Binds the host and resources, so the preference window needs to supply only the partition.
    createIsolatedRendererSession: (partition) =>
      createIsolatedRendererSession(host, resources, partition),
  });
  const aboutWindow = createSingleWindow({
    ...services,
    page: 'aboutWindow',
    // The parameters are computed on each call, and the version and commit id are added last, so
    // they win over shared parameters of the same name.
    getPageParams: (): AboutPageParams => ({
      ...getPageParams(),
      appVersion: host.app.version,
      buildCommitId,
    }),
    // Computed on call as well, so the title follows the language in use at that time.
    getOptions: () => ({
      ...dialogWindowOptions,
      width: 320,
      height: 280,
      title: t('desktop.about.title', { name: getAppName(t) }),
    }),
  });

  // Most entries drop the promise with void, because a menu has nothing to wait for. Without an
  // updater, checkForUpdate is undefined and not a function that does nothing.
  return {
    openMainWindow: () => void mainWindow.show(),
    showPreferenceWindow: () =>
      void preferenceWindow.show({
        supportOpenAtLogin: os.openAtLoginApi !== undefined,
        supportHideStatusBarIcon: os.supportHideTrayIcon,
      }),
    checkForUpdate: updater && (() => void updater.checkForUpdateManual()),
    showAboutWindow: () => void aboutWindow.show(),
    // One question at a time, however often the entry is chosen.
    clearCache: debounceAsyncCall({
      asyncFn: () =>
        clearCacheWithConfirm({
          ...services,
          parent: mainWindow.getHostWindow(),
          confirmQuit: quitGuard.confirmQuit,
        }),
    }),
    openLogsFolder: os.openLogsFolder,
    openUserDataFolder: () => openFolder(services, services.userRootPath),
    quitApp: () => void quitGuard.requestQuit(),
  };
}

/**
 * Returns at once. A failure to open the folder is only logged, and the user gets no message from
 * here.
 */
function openFolder({ host }: Services, path: string): void {
  host.openExternal(path).catch((error) => logger.error('open folder failed', error));
}
