import type { AccessTokenManagerContract } from './accessTokenManager.ts';
import type { AccountManagerContract } from './accountManager.ts';
import type { CurrentWindowContract } from './currentWindow.ts';
import type { GlobalDataContract } from './globalData.ts';
import type { OfflineCacheSettingsContract } from './offlineCacheSettings.ts';
import type { PlatformContract } from './platform.ts';
import type { RequestClientContract } from './requestClient.ts';

/** Every namespace that the main process offers to pages. */
export interface DesktopBridge {
  accessTokenManager: AccessTokenManagerContract;
  accountManager: AccountManagerContract;
  currentWindow: CurrentWindowContract;
  globalData: GlobalDataContract;
  offlineCacheSettings: OfflineCacheSettingsContract;
  platform: PlatformContract;
  requestClient: RequestClientContract;
}
