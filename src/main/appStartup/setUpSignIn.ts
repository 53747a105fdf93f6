import type { BasicError } from 'corvane-err-utils';
import type { BridgeFragment } from 'desktop-bridge';
import type { LoginContract } from '#common/bridge/login.ts';
import type { AccountLogin } from '../auth/accountLogin.ts';
import type { AccountPages } from '../auth/accountPages.ts';
import type { AddAccountWindow } from '../auth/addAccountWindow.ts';
import type { AuthContext } from '../auth/authContext.ts';
import { describeLoginError } from '../auth/describeLoginError.ts';
import type { SavedLoginResume } from '../auth/savedLogin.ts';
import type { DesktopHost, HostCookie, HostWindow } from '../host/index.ts';
import { openInBrowser } from '../jsapi/shellFragment.ts';
import type { createProtocolRouter } from '../protocol/index.ts';
import { createLoginFragment } from '../service/login/index.ts';
import { getDeviceId } from '../service/storage/index.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';
import type { MainWindow } from '../window/mainWindow.ts';

/** Pages of other makers expect some room. */
const viewSize = { width: 480, height: 640 };

export interface SignInSetUpOptions {
  host: DesktopHost;
  router: ReturnType<typeof createProtocolRouter>;
  context: AuthContext;
  createWindow: SecureWindowFactory;
  getWindow(id: number): HostWindow | undefined;
  mainWindow: MainWindow;
  title: string;
  pages: AccountPages;
  login: AccountLogin;
  savedLogin: SavedLoginResume;
  addAccountWindow: AddAccountWindow;
  showMultiAccountUi: boolean;
}

export interface SignInSetUp {
  fragment: BridgeFragment<LoginContract>;
  isFinishing(windowId: number): boolean;
}

/** Wires the login pages: from an email address to the service's own page and on to the account. */
export function setUpSignIn({
  host,
  router,
  context,
  createWindow,
  getWindow,
  mainWindow,
  title,
  pages,
  login,
  savedLogin,
  addAccountWindow,
  showMultiAccountUi,
}: SignInSetUpOptions): SignInSetUp {
  const { client, stores, t, getLanguage } = context;

  /** For each login page, finds what the service's page in front of it has left in the browser. */
  const findCookies = new Map<number, () => Promise<HostCookie[]>>();

  const { fragment, isFinishing, responseFromBrowser } = createLoginFragment({
    onPageClosed: ({ id }, listener) => void getWindow(id)?.on('closed', listener),
    describeError: (error) => describeLoginError(error, t),
    getSignInOptions: ({ id }) => ({
      client,
      getLanguage,
      getDeviceId() {
        const deviceId = getDeviceId(stores.systemStorage);
        return deviceId.isOk() ? deviceId.value : undefined;
      },
      async createView() {
        const parent = getWindow(id);
        // An attempt that fails late has left its cookies, too, and the next one finds them unchanged.
        if (!findCookies.has(id)) findCookies.set(id, client.cookies.watchPages());
        const view = await createWindow({ ...viewSize, title, parent }, { bridge: false });
        view.on('readyToShow', () => void view.show());
        // The browser keeps responses, also the one whose URL holds the authorisation code.
        view.on('closed', () => void host.session().clearHttpCache());
        await view.center();
        return view;
      },
      openLink: (url) => openInBrowser(host, url),
    }),
    async openAccount(page, outcome, signal) {
      let failure: BasicError | undefined;
      const signInCookies = await findCookies
        .get(page.id)?.()
        .catch(() => []);
      await login.runLoginAccountV2(
        { outcome, signInCookies, signal, addAccountFlow: addAccountWindow.flowOf(page.id) },
        async (error) => {
          if (showMultiAccountUi) failure = error;
          else await pages.openClassicLoginFailedPage(error);
        },
      );
      if (!failure && !signal.aborted) findCookies.delete(page.id);
      return failure;
    },
    async returnToInitialLoginPage() {
      await Promise.all([savedLogin.cancel(), host.session().clearCookies()]);
    },
  });

  // Where the service's page in the system's browser ends.
  router.registerRoute('/signedIn', (url) => {
    responseFromBrowser(url);
    void mainWindow.show();
  });
  return { fragment, isFinishing };
}
