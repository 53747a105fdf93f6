/*
 * Ties each namespace name to the contract that types it. The contracts declared alongside share
 * one shape: `methods` holds what a page calls, and `events` maps an event's name to the tuple of
 * its arguments. Only types are imported, so this module loads none of those files at run time.
 */
import type { AccessTokenManagerContract } from './accessTokenManager.ts';
import type { AccountManagerContract } from './accountManager.ts';
import type { AppContract } from './app.ts';
import type { AppMenuContract } from './appMenu.ts';
import type { CurrentWindowContract } from './currentWindow.ts';
import type { DataDirectoryContract } from './dataDirectory.ts';
import type { EventDispatcherContract } from './eventDispatcher.ts';
import type { GlobalDataContract } from './globalData.ts';
import type { HomepageLoadContract } from './homepageLoad.ts';
import type { LoginContract } from './login.ts';
import type { NetworkConnectStatusContract } from './networkConnectStatus.ts';
import type { NotificationContract } from './notification.ts';
import type { OfflineCacheSettingsContract } from './offlineCacheSettings.ts';
import type { PlatformContract } from './platform.ts';
import type { PreferenceContract } from './preference.ts';
import type { PreviewEmlContract } from './previewEml.ts';
import type { RequestClientContract } from './requestClient.ts';
import type { ShellContract } from './shell.ts';
import type { SystemConfigContract } from './systemConfig.ts';
import type { UpdaterContract } from './updater.ts';
import type { UserDataMigrationContract } from './userDataMigration.ts';

/** Every namespace that the main process offers to pages. */
export interface DesktopBridge {
  accessTokenManager: AccessTokenManagerContract;
  accountManager: AccountManagerContract;
  app: AppContract;
  appMenu: AppMenuContract;
  currentWindow: CurrentWindowContract;
  dataDirectory: DataDirectoryContract;
  globalData: GlobalDataContract;
  /**
   * A page calls `ready` after it has subscribed to events, because that call releases the queued
   * ones.
   */
  homepageLoad: HomepageLoadContract;
  login: LoginContract;
  /**
   * The key differs from the contract's name. One of its events wraps others as `eventName`,
   * `event` and `accountId`.
   */
  mainToRendererEventDispatcher: EventDispatcherContract;
  networkConnectStatus: NetworkConnectStatusContract;
  notification: NotificationContract;
  offlineCacheSettings: OfflineCacheSettingsContract;
  platform: PlatformContract;
  preference: PreferenceContract;
  previewEml: PreviewEmlContract;
  requestClient: RequestClientContract;
  shell: ShellContract;
  systemConfig: SystemConfigContract;
  /**
   * Required in the type, but registered only under a condition, so its presence here doesn't
   * prove that calls are answered.
   */
  updater: UpdaterContract;
  userDataMigration: UserDataMigrationContract;
}
