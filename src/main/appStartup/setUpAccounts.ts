import { setTimeout as wait } from 'node:timers/promises';
import type { BridgeFragment, BridgeModule } from 'desktop-bridge';
import type { TFunction } from 'i18next';
import type { AccountManagerContract } from '../../common/bridge/accountManager.ts';
import type { PageParams } from '../../common/pageParams/index.ts';
import { createAccountManagerOperations } from '../auth/accountManagerOperations.ts';
import { createAccountMarks } from '../auth/accountMarks.ts';
import { createAccountPages } from '../auth/accountPages.ts';
import { createAddAccountWindow } from '../auth/addAccountWindow.ts';
import type { AuthContext, ServiceClient } from '../auth/authContext.ts';
import { startAccounts } from '../auth/startAccounts.ts';
import { clearLocalData } from '../clearCache/clearLocalData.ts';
import type { DesktopHost, HostWindow } from '../host/index.ts';
import type { PreviewEml } from '../previewEml/index.ts';
import type { createProtocolRouter } from '../protocol/index.ts';
import { createAccountManagerFragment } from '../service/accountInstance/index.ts';
import type { AppStatusReady, OpenFileHandler } from '../service/handOff/index.ts';
import { ACCOUNT_TYPE, type LocalStores, SystemConfigKey } from '../service/storage/index.ts';
import { envForceMultiAccountUi } from '../utils/environment.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';
import type { MainWindow } from '../window/mainWindow.ts';
import { setUpAccountRuntime } from './setUpAccountRuntime.ts';
import { setUpAccountWindows } from './setUpAccountWindows.ts';
import { setUpAuth } from './setUpAuth.ts';
import { setUpSignIn } from './setUpSignIn.ts';

/** How long the application's end waits for accounts, in milliseconds. */
const quitPatience = 5000;

export interface AccountsOptions {
  host: DesktopHost;
  bridge: BridgeModule;
  router: ReturnType<typeof createProtocolRouter>;
  createWindow: SecureWindowFactory;
  getWindow(id: number): HostWindow | undefined;
  mainWindow: MainWindow;
  stores: LocalStores;
  client: ServiceClient;
  openFileHandler: OpenFileHandler;
  appStatus: AppStatusReady;
  previewEml: PreviewEml;
  /** Takes a step that deletes what the accounts keep on this machine. */
  cacheCleanup: (() => Promise<unknown>)[];
  getPageParams: () => PageParams;
  title: string;
  t: TFunction;
}

/** Makes everything that accounts need; the answer resumes the last one or lets a person sign in. */
export function setUpAccounts(options: AccountsOptions): () => Promise<void> {
  const { host, bridge, createWindow, mainWindow, stores, client, getPageParams, title, t } =
    options;
  const stored = stores.systemStorage.getSystemConfigBoolean(SystemConfigKey.EnableMultiAccountV2);
  const showMultiAccountUi = envForceMultiAccountUi || (stored.isOk() && stored.value === true);

  let accountManager: BridgeFragment<AccountManagerContract> | undefined;
  const announceAccountList = () => accountManager?.send('accountListChanged');
  const { accounts, connections } = setUpAccountRuntime({
    host,
    bridge,
    stores,
    userAgent: client.userAgent,
    announceAccountList,
    onAccountStarted: setUpAccountWindows(options),
  });
  options.cacheCleanup.push(() => clearLocalData(stores, accounts));
  const context: AuthContext = {
    stores,
    accounts,
    marks: createAccountMarks(),
    client,
    t,
    getLanguage: () => getPageParams().language.replace('_', '-'),
    announceAccountList,
  };
  const shared = {
    ...options,
    context,
    showMultiAccountUi,
    addAccountWindow: createAddAccountWindow({ createWindow, title, getPageParams }),
    pages: createAccountPages({
      mainWindow,
      systemStorage: stores.systemStorage,
      getPageParams,
      t,
      appVersion: client.appVersion,
      showMultiAccountUi,
    }),
  };
  const { logout, login, offlineAccounts, savedLogin } = setUpAuth(shared);

  accountManager = createAccountManagerFragment(
    createAccountManagerOperations({
      ...shared,
      connections,
      logout,
      retryAccount: offlineAccounts.retryAccount,
    }),
  );
  bridge.registerFragment(accountManager);
  bridge.registerFragment(setUpSignIn({ ...shared, login, savedLogin }));

  host.app.onQuit(async () => {
    // Accounts that are just starting too: the service may have replaced their stored logins.
    const listed = await stores.accountRepository.findByType({ type: ACCOUNT_TYPE.CORVANE });
    const all = listed.isOk() ? listed.value : [];
    const ended = all.map(({ email }) => accounts.disposeInstance(email));
    await Promise.race([Promise.all([savedLogin.renewed(), ...ended]), wait(quitPatience)]);
    await stores.close();
  });
  return () => startAccounts({ ...shared, savedLogin, offlineAccounts });
}
