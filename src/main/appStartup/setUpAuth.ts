/*
 * Builds the parts behind sign-in, sign-out, token recovery, offline accounts and saved logins,
 * and connects them to one another. Order matters, because each part takes earlier ones: logout
 * supplies the relogin request to token recovery, token recovery goes into login and the offline
 * accounts, and the saved login resume takes both of those. They work from the same context, and
 * token recovery stays internal while the other four are returned.
 */
import { createAccountLogin } from '../auth/accountLogin.ts';
import type { AccountPages } from '../auth/accountPages.ts';
import type { AddAccountWindow } from '../auth/addAccountWindow.ts';
import type { AuthContext } from '../auth/authContext.ts';
import { createClassicLogout } from '../auth/classicLogout.ts';
import { createOfflineAccounts } from '../auth/offlineAccounts.ts';
import { createSavedLoginResume } from '../auth/savedLogin.ts';
import { createTokenRecovery } from '../auth/tokenRecovery.ts';
import type { DesktopHost } from '../host/index.ts';
import type { PreviewEml } from '../previewEml/index.ts';
import type { AppStatusReady, OpenFileHandler } from '../service/handOff/index.ts';
import type { QuitGuard } from '../window/createQuitGuard.ts';
import type { MainWindow } from '../window/mainWindow.ts';

export interface AuthOptions {
  host: DesktopHost;
  context: AuthContext;
  mainWindow: MainWindow;
  closeLinks(): Promise<void>;
  quitGuard: QuitGuard;
  pages: AccountPages;
  addAccountWindow: AddAccountWindow;
  openFileHandler: OpenFileHandler;
  appStatus: AppStatusReady;
  previewEml: PreviewEml;
  showMultiAccountUi: boolean;
}

/** Wires what signs people in and out, resumes their logins and asks them to sign in again. */
export function setUpAuth({
  host,
  context,
  mainWindow,
  closeLinks,
  quitGuard,
  pages,
  addAccountWindow,
  openFileHandler,
  appStatus,
  previewEml,
  showMultiAccountUi,
}: AuthOptions) {
  const logout = createClassicLogout({
    context,
    host,
    // Passed as a function, so the window is looked up when it is needed and not fixed during
    // setup.
    getWindow: () => mainWindow.getHostWindow(),
    hasUnsavedDrafts: quitGuard.hasUnsavedDrafts,
    getUnfinishedWork: quitGuard.getUnfinishedWork,
    pages,
    appStatus,
    // The session is cleaned only after the links have closed. If closeLinks rejects, the cleaning
    // is not reached and the caller gets the rejection.
    async cleanSession() {
      await closeLinks();
      await mainWindow.cleanSession({ keepIndexedDb: true });
    },
  });
  // The context is spread first, so host, mainWindow and the functions below win over fields of
  // the same name.
  const recoverAccountToken = createTokenRecovery({
    ...context,
    host,
    mainWindow,
    isOnHomePage: pages.isOnHomePage,
    // With the multi-account UI on, this is false even while the home page is showing.
    isOnClassicHomePage: () => !showMultiAccountUi && pages.isOnHomePage(),
    requestClassicRelogin: logout.requestClassicRelogin,
  });
  const login = createAccountLogin({
    context,
    recoverAccountToken,
    pages,
    openFileHandler,
    previewEml,
    showMultiAccountUi,
    closeAddAccountWindow: addAccountWindow.close,
  });
  const offlineAccounts = createOfflineAccounts({
    context,
    recoverAccountToken,
    pages,
    login,
    showMultiAccountUi,
  });
  offlineAccounts.watch(host.network);
  const savedLogin = createSavedLoginResume({ context, pages, login, offlineAccounts });
  return { logout, login, offlineAccounts, savedLogin };
}
