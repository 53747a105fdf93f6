import { join } from 'node:path';

export interface OpenAtLoginApi {
  set(enabled: boolean): void;
  get(): boolean;
}

/** What the desktop offers to the tray and the settings. */
export interface OsFeatureSet {
  supportClearCacheInTrayMenu: boolean;
  supportOpenLogsFolderInTrayMenu: boolean;
  openLogsFolder: () => void;
  /** Absent where the system has no such switch. */
  openAtLoginApi?: OpenAtLoginApi;
  supportHideTrayIcon: boolean;
  trayIconPath: string;
  supportQuitInTrayMenu: boolean;
}

const trayIcons: Readonly<Record<string, string>> = {
  darwin: 'darwin/CorvaneTrayIcon-Template.png',
  win32: 'win32/icon@256.ico',
};

/** Tells what a system offers; one that nobody knows counts as Linux. */
export function createOsFeatureSet({
  platform,
  appPath,
  openLogsFolder,
  setOpenAtLogin,
  getOpenAtLogin,
}: {
  platform: string;
  appPath: string;
  openLogsFolder: () => void;
  setOpenAtLogin: OpenAtLoginApi['set'];
  getOpenAtLogin: OpenAtLoginApi['get'];
}): OsFeatureSet {
  const isMac = platform === 'darwin';
  const hasOpenAtLogin = isMac || platform === 'win32';
  return {
    supportClearCacheInTrayMenu: !isMac,
    supportOpenLogsFolderInTrayMenu: !isMac,
    openLogsFolder,
    ...(hasOpenAtLogin && { openAtLoginApi: { set: setOpenAtLogin, get: getOpenAtLogin } }),
    supportHideTrayIcon: isMac,
    trayIconPath: join(
      appPath,
      'resources',
      trayIcons[platform] ?? 'common/CorvaneAppIcon1024px.png',
    ),
    supportQuitInTrayMenu: platform !== 'ohos',
  };
}
