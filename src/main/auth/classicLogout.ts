import type { EitherResult } from 'corvane-err-utils';
import type { DesktopHost, HostWindow } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { LoginExpiredError } from '../service/accountInstance/index.ts';
import type { AppStatusReady } from '../service/handOff/index.ts';
import { getAppName } from '../utils/translation.ts';
import type { AccountPages } from './accountPages.ts';
import type { AuthContext } from './authContext.ts';
import { deleteAccountRefreshToken } from './refreshToken.ts';

const logger = getLogger('main.auth');

export interface ClassicLogoutOptions {
  context: AuthContext;
  host: Pick<DesktopHost, 'dialogs'>;
  getWindow(): HostWindow;
  /** Whether a form in the window has changes that would be lost with its page. */
  hasUnsavedDrafts(): boolean;
  /** What else would stop halfway, such as a mail that is being sent; empty if there is nothing. */
  getUnfinishedWork(): string;
  pages: Pick<AccountPages, 'openInitialLoginPage'>;
  appStatus: Pick<AppStatusReady, 'resetHomepageLoad'>;
  /** Forgets what the pages of the application's window have stored, except their databases. */
  cleanSession(): Promise<void>;
}

/** How a user leaves the home page for the login page. */
export interface ClassicLogout {
  /** Nobody is signed in any more. All drafts wait for their authors, who may not have been the last. */
  leaveHomePage(): Promise<void>;
  /** "logout" is the user's own wish; "reauth" makes room for a new sign-in. */
  logoutClassicAccount(
    email: string,
    reason: 'logout' | 'reauth',
  ): Promise<EitherResult<undefined>>;
  /** Asks the user once to sign in again. */
  requestClassicRelogin(email: string, lifecycleSignal: AbortSignal): Promise<void>;
}

export function createClassicLogout({
  context,
  host,
  getWindow,
  hasUnsavedDrafts,
  getUnfinishedWork,
  pages,
  appStatus,
  cleanSession,
}: ClassicLogoutOptions): ClassicLogout {
  const { stores, accounts, marks, t } = context;
  let isPrompting = false;
  let leaving: Promise<EitherResult<undefined>> | undefined;

  async function leaveHomePage(): Promise<void> {
    await cleanSession();
    appStatus.resetHomepageLoad();
    await pages.openInitialLoginPage();
    // The home page stores its latest tabs while it closes, under the user's address.
    await cleanSession();
  }

  async function leave(
    email: string,
    reason: 'logout' | 'reauth',
  ): Promise<EitherResult<undefined>> {
    const loggedOut = await deleteAccountRefreshToken(stores, email);
    if (loggedOut.isErr()) return loggedOut;
    if (reason === 'logout') {
      const retained = await stores.accountRepository.retainCorvaneAccount(email);
      if (retained.isErr()) return retained;
    }
    await accounts.disposeInstance(
      email,
      reason === 'reauth' ? new LoginExpiredError() : undefined,
    );
    // A renewal that was under way may have brought and stored a new login.
    await deleteAccountRefreshToken(stores, email);
    marks.clear(email);
    await leaveHomePage();
    return loggedOut;
  }

  const logoutClassicAccount: ClassicLogout['logoutClassicAccount'] = (email, reason) => {
    // Whoever presses twice would find the login page opened again while they type in it.
    leaving ??= leave(email, reason).finally(() => {
      leaving = undefined;
    });
    return leaving;
  };

  /** Has the home page say that a new sign-in is needed. It keeps what is being written in place. */
  function markReauthRequired(email: string): void {
    const message = t('desktop.mail.account.restore_failed.content', { email });
    marks.markReauthRequired(email, { code: 'ACCOUNT_REAUTH_REQUIRED', message });
    context.announceAccountList();
  }

  return {
    leaveHomePage,
    logoutClassicAccount,

    async requestClassicRelogin(email, lifecycleSignal) {
      // After declining, the user can still sign in from the home page.
      if (isPrompting || marks.find(email)?.status === 'reauth_required') return;
      isPrompting = true;
      try {
        const texts = [
          t('login.prompt.timeout.relogin'),
          hasUnsavedDrafts() && t('login.prompt.timeout.unsaved'),
          getUnfinishedWork(),
        ];
        const response = await host.dialogs.showMessageBox({
          parent: getWindow(),
          type: 'warning',
          title: getAppName(t),
          message: texts.filter(Boolean).join('\n\n'),
          buttons: [t('misctext.relogin'), t('misctext.cancel')],
          // It comes by itself: a key that was meant for a mail must not sign out.
          defaultId: 1,
          cancelId: 1,
        });
        if (lifecycleSignal.aborted) return;
        if (response !== 0) {
          markReauthRequired(email);
          return;
        }
        const loggedOut = await logoutClassicAccount(email, 'reauth');
        if (loggedOut.isErr()) logger.error(`[logout] ${loggedOut.value.code}`);
      } catch (exception) {
        const text = exception instanceof Error ? exception.message : String(exception);
        logger.error(`[logout] unable to handle relogin prompt: ${text}`);
        // Some desktops have no program that shows message boxes.
        if (!lifecycleSignal.aborted) markReauthRequired(email);
      } finally {
        isPrompting = false;
      }
    },
  };
}
