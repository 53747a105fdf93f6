import { setTimeout as wait } from 'node:timers/promises';
import { convertToRFC5646LanguageFormat } from 'corvane-spec';
import type { BridgeFragment } from 'desktop-bridge';
import type { AccountManagerContract } from '#common/bridge/accountManager.ts';
import { createAccountManagerOperations } from '../auth/accountManagerOperations.ts';
import { createAccountMarks } from '../auth/accountMarks.ts';
import { createAccountPages } from '../auth/accountPages.ts';
import { createAddAccountWindow } from '../auth/addAccountWindow.ts';
import type { AuthContext } from '../auth/authContext.ts';
import { listAccountInfos } from '../auth/listAccountInfos.ts';
import { forgetSignIn } from '../auth/signInCookies.ts';
import { startAccounts } from '../auth/startAccounts.ts';
import { clearLocalData } from '../clearCache/clearLocalData.ts';
import { createAccountManagerFragment } from '../service/accountInstance/index.ts';
import { setAttachmentSigningKey } from '../service/attachment/index.ts';
import { hasRoomForCache } from '../service/offlineCache/index.ts';
import {
  ACCOUNT_TYPE,
  getAttachmentSigningKey,
  SystemConfigKey,
} from '../service/storage/index.ts';
import { envForceMultiAccountUi } from '../utils/environment.ts';
import type { DesktopServices, Services } from './services.ts';
import { setUpAccountRuntime } from './setUpAccountRuntime.ts';
import { setUpAuth } from './setUpAuth.ts';
import { type SignInSetUp, setUpSignIn } from './setUpSignIn.ts';

/** How long the application's end waits for accounts, in milliseconds. */
const quitTimeoutMs = 5000;

export type AccountsOptions = DesktopServices & Pick<Services, 'stores'>;

/** Creates everything that accounts need; `start` resumes the last login or shows the login page. */
export function setUpAccounts(options: AccountsOptions) {
  const { host, bridge, createWindow, mainWindow, stores, client, getPageParams, title, t } =
    options;
  const stored = stores.systemStorage.getSystemConfigBoolean(SystemConfigKey.EnableMultiAccountV2);
  const showMultiAccountUi = envForceMultiAccountUi || (stored.isOk() && stored.value === true);

  const signingKey = getAttachmentSigningKey(stores.systemStorage);
  // Without the stored key, pictures in drafts of earlier runs stay behind.
  if (signingKey.isOk()) setAttachmentSigningKey(Buffer.from(signingKey.value, 'base64'));

  let accountManager: BridgeFragment<AccountManagerContract> | undefined;
  const announceAccountList = () => {
    accountManager?.send('accountListChanged');
    options.events.emit('accountListChanged');
  };
  const { accounts, connections, scheduler, pstDataSource } = setUpAccountRuntime({
    ...options,
    announceAccountList,
    onAccountStarted: (account) => options.events.emit('accountStarted', account),
    hasRoomForCache: (extent) => hasRoomForCache(stores.userRootPath, extent),
  });
  options.cacheCleanup.push(() => clearLocalData(stores, accounts));
  const context: AuthContext = {
    stores,
    accounts,
    marks: createAccountMarks(),
    client,
    t,
    getLanguage: () => convertToRFC5646LanguageFormat(getPageParams().language),
    announceAccountList,
  };
  const shared = {
    ...options,
    context,
    showMultiAccountUi,
    addAccountWindow: createAddAccountWindow({
      createWindow,
      title,
      getPageParams,
      t,
      forgetSignIn: (email) => forgetSignIn(context, email),
      isFinishing: (windowId) => signIn.isFinishing(windowId),
    }),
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
  const signIn: SignInSetUp = setUpSignIn({ ...shared, login, savedLogin });
  bridge.registerFragment(signIn.fragment);

  host.app.onQuit(async () => {
    // Accounts that are just starting too: the service may have replaced their stored logins.
    const listed = await stores.accountRepository.findByType({ type: ACCOUNT_TYPE.CORVANE });
    const all = listed.isOk() ? listed.value : [];
    const ended = all.map(({ email }) => accounts.disposeInstance(email));
    await Promise.race([Promise.all([savedLogin.renewed(), ...ended]), wait(quitTimeoutMs)]);
    await stores.close();
  });
  const start = () => startAccounts({ ...shared, savedLogin, offlineAccounts });
  return {
    accounts,
    connections,
    scheduler,
    pstDataSource,
    listAccountInfos: () => listAccountInfos(context),
    start,
  };
}
