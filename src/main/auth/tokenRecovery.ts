import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type AccessTokenInfo,
  classifyRefreshFailure,
  getServerEntryPointAndConfig,
  refreshDesktopAccessToken,
} from 'corvane-login-sdk';
import type { DesktopHost, HostWindow } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { requestErrorToString } from '../monitor/requestErrorToString.ts';
import { type AccountCredentials, LoginExpiredError } from '../service/accountInstance/index.ts';
import { getAppName } from '../utils/translation.ts';
import type { AuthContext } from './authContext.ts';

const logger = getLogger('main.auth');

export interface TokenRecoveryOptions extends AuthContext {
  host: Pick<DesktopHost, 'showNotification'>;
  mainWindow: {
    getHostWindow(): Pick<HostWindow, 'isFocused' | 'isVisible'>;
    show(): Promise<void>;
  };
  /** Whether the main window shows accounts. Until then, it may not exist yet. */
  isOnHomePage(): boolean;
  /** Whether the user works on the home page of the interface for one account. */
  isOnClassicHomePage(): boolean;
  /** Asks the user there to sign in again. */
  requestClassicRelogin(email: string, lifecycleSignal: AbortSignal): void;
}

export type RecoverAccountToken = (
  lifecycleSignal: AbortSignal,
  credentials: AccountCredentials,
) => Promise<EitherResult<AccessTokenInfo>>;

/**
 * Makes what an account turns to when its access token can't be renewed: a second try, and where
 * the login itself is refused, the user.
 */
export function createTokenRecovery(options: TokenRecoveryOptions): RecoverAccountToken {
  const { accounts, marks, client, t, getLanguage, announceAccountList, host, mainWindow } =
    options;
  const { clientId, userAgent } = client;

  /** From now on, the account announces neither mail nor meetings, and only the main window says why. */
  function notifyReauthRequired(message: string): void {
    // An account that starts with the application is seen in the window, which opens just then.
    if (!options.isOnHomePage()) return;
    const window = mainWindow.getHostWindow();
    // A window that was hidden while it had the focus can still count as focused.
    if (window.isVisible() && window.isFocused()) return;
    // Not a notification of the account, as those close when it ends.
    void host.showNotification({
      title: getAppName(t),
      body: message,
      onClick: () => void mainWindow.show(),
    });
  }

  async function markAccountReauthRequired(
    { accountId: email, deleteRefreshToken }: AccountCredentials,
    error: BasicError,
    lifecycleSignal: AbortSignal,
  ): Promise<void> {
    const isRequestedAtOnce = options.isOnClassicHomePage();
    if (!isRequestedAtOnce) {
      const message = t('desktop.mail.account.restore_failed.content', { email });
      // Without a refresh token, the account was signed out earlier, and starts from what is stored.
      const isNews =
        error.code !== GlobalErrCode.AUTH_REFRESH_TOKEN_EXPIRED &&
        marks.find(email)?.status !== 'reauth_required';
      marks.markReauthRequired(email, { code: error.code, message });
      announceAccountList();
      if (isNews) notifyReauthRequired(message);
    }
    if (lifecycleSignal.aborted) return;
    const deleted = await deleteRefreshToken();
    if (deleted.isErr()) logger.error('[tokenRecovery] delete refresh token failed');
    if (lifecycleSignal.aborted) return;
    if (isRequestedAtOnce) {
      options.requestClassicRelogin(email, lifecycleSignal);
      return;
    }
    // Not awaited: the account may just be starting, and ends only when this has returned.
    accounts.disposeInstance(email, new LoginExpiredError()).catch((exception) => {
      logger.error(
        `[tokenRecovery] dispose account instance failed. accountId=${email}`,
        exception,
      );
    });
  }

  return async (lifecycleSignal, credentials) => {
    const email = credentials.accountId;
    const outcome = await classifyRefreshFailure({
      accountId: email,
      clientId,
      autoDiscoverUrls: await credentials.getAutoDiscoverUrls(),
      lang: getLanguage(),
      readRefreshToken: credentials.getRefreshToken,
      resolveSsoGateway: async (request) => {
        const found = await getServerEntryPointAndConfig({ ...request, userAgent });
        return found.applyOnOk(({ serverEntryPoint }) => serverEntryPoint);
      },
      refreshAccessToken: (request) => refreshDesktopAccessToken({ ...request, userAgent }),
      now: Date.now,
    });
    if (lifecycleSignal.aborted) {
      // The service may have replaced the stored login: the new one has to be kept for the next start.
      if (outcome.kind === 'recovered') return ok(outcome.tokenInfo);
      return err({
        code: GlobalErrCode.AUTH_TOKEN_MANAGER_DESTROYED,
        reason: `discard token recovery result for released account: ${email}`,
      });
    }
    if (outcome.kind === 'recovered') {
      logger.info(`[tokenRecovery] refresh recovered (transient failure). accountId=${email}`);
      marks.clear(email);
      return ok(outcome.tokenInfo);
    }
    const { kind, error } = outcome;
    const details = `accountId=${email}, error=${requestErrorToString(error)}`;
    if (kind === 'network') {
      logger.warn(`[tokenRecovery] network-class failure (token kept). ${details}`);
      return err(error);
    }
    logger.info(`[tokenRecovery] mark account reauth required (credential invalid). ${details}`);
    await markAccountReauthRequired(credentials, error, lifecycleSignal);
    return err({
      code: GlobalErrCode.AUTH_REFRESH_TOKEN_EXPIRED,
      reason: `account requires reauth: ${email}`,
    });
  };
}
