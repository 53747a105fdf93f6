import { setTimeout as wait } from 'node:timers/promises';
import { type BasicError, type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import {
  buildAuthTokenUrl,
  generateAutoDiscoverUrlFromEmail,
  getServerEntryPointAndConfig,
  type LoginOutcome,
  refreshDesktopAccessToken,
  type ServerEntryPointAndConfig,
} from 'corvane-login-sdk';
import { getLogger } from '../monitor/logger.ts';
import { requestErrorToString } from '../monitor/requestErrorToString.ts';
import { hasNetworkFailure } from '../service/accountInstance/index.ts';
import type { SavedLogin } from '../service/storage/index.ts';
import type { AccountLogin } from './accountLogin.ts';
import type { AccountPages } from './accountPages.ts';
import type { AuthContext } from './authContext.ts';
import { describeLoginError } from './describeLoginError.ts';
import type { OfflineAccounts } from './offlineAccounts.ts';
import { deleteAccountRefreshToken, replaceAccountRefreshToken } from './refreshToken.ts';
import { canStartOffline } from './restoreAccount.ts';

const logger = getLogger('main.index');

/** How long an account waits for its service if the user could go on without it. */
const offlineTimeoutMs = 4000;

const credentialErrors: ReadonlySet<string> = new Set([
  GlobalErrCode.AUTH_REFRESH_ACCESS_TOKEN_AUTH_FAILED,
  GlobalErrCode.AUTH_REFRESH_ACCESS_TOKEN_PARAMS_IS_INVALID,
]);

export interface SavedLoginOptions {
  context: AuthContext;
  pages: Pick<AccountPages, 'openClassicLoginFailedPage' | 'openInitialLoginPage'>;
  login: Pick<AccountLogin, 'enterHomePage' | 'runLoginAccountV2'>;
  offlineAccounts: Pick<OfflineAccounts, 'findRunningAccount' | 'goOnOffline'>;
}

/** The way from a saved login to the home page. */
export interface SavedLoginResume {
  /** Aborted when the user has chosen to sign in by hand. */
  signal: AbortSignal;
  run(saved: SavedLogin): Promise<void>;
  /** Settles once a renewed login that is under way has been stored. */
  renewed(): Promise<unknown>;
  /** Lets the user sign in by hand; the saved login stays for the next start. */
  cancel(): Promise<void>;
}

export function createSavedLoginResume({
  context,
  pages,
  login,
  offlineAccounts,
}: SavedLoginOptions): SavedLoginResume {
  const { client, marks, stores, t } = context;
  const { clientId, userAgent, autoDiscoverUrls } = client;
  const stop = new AbortController();
  const { signal } = stop;
  let renewal: ReturnType<typeof renew> | undefined;

  async function withStartTimeout<Value>(
    email: string,
    work: Promise<EitherResult<Value>>,
  ): Promise<EitherResult<Value>> {
    const startsOffline = canStartOffline(context, email);
    const reason = 'the service takes longer than the start of the application waits for it';
    const timeout = wait(offlineTimeoutMs, undefined, { ref: false }).then(async () => {
      const canGoOn = startsOffline || (await offlineAccounts.findRunningAccount()) !== undefined;
      return canGoOn ? err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason }) : work;
    });
    return Promise.race([work, timeout]);
  }

  async function findService({
    email,
    autoDiscoverUrl,
  }: SavedLogin): Promise<EitherResult<ServerEntryPointAndConfig>> {
    const urls = [autoDiscoverUrl, ...autoDiscoverUrls, generateAutoDiscoverUrlFromEmail(email)];
    const finding = getServerEntryPointAndConfig({
      urls: urls.filter((url) => url !== undefined),
      email,
      clientId,
      userAgent,
      lang: context.getLanguage(),
    });
    return withStartTimeout(email, finding);
  }

  async function renew(saved: SavedLogin): Promise<EitherResult<LoginOutcome>> {
    const found = await findService(saved);
    if (found.isErr()) {
      const error = requestErrorToString(found.value);
      logger.error(`[startup] V2 autologin: autoDiscover failed: ${error}`);
      return found;
    }
    const tokens = await refreshDesktopAccessToken({
      authTokenUrl: buildAuthTokenUrl(found.value.serverEntryPoint.ssoGateway),
      clientId,
      userAgent,
      refreshToken: saved.refreshToken,
    });
    if (tokens.isErr()) {
      const error = requestErrorToString(tokens.value);
      logger.error(`[startup] V2 autologin: refreshAccessToken failed: ${error}`);
      return tokens;
    }
    // Much can still fail before the home page.
    await replaceAccountRefreshToken(stores, saved, tokens.value.refreshToken);
    return tokens.applyOnOk((tokenInfo) => ({ serverEntryPointAndConfig: found.value, tokenInfo }));
  }

  async function handleFailure(email: string, error: BasicError): Promise<void> {
    if (hasNetworkFailure(error)) {
      const tokens = renewal?.then((outcome) => outcome.applyOnOk(({ tokenInfo }) => tokenInfo));
      await offlineAccounts.goOnOffline(email, error, signal, tokens);
      return;
    }
    const isRefused = credentialErrors.has(error.code);
    if (isRefused) await deleteAccountRefreshToken(stores, email);
    const notice = t('desktop.mail.account.restore_failed.content', { email });
    const other = await offlineAccounts.findRunningAccount();
    if (signal.aborted) return;
    if (other) {
      // One account that fails must not keep its user from the others.
      const { code, message } = describeLoginError(error, t);
      marks.markReauthRequired(email, { code, message: isRefused ? notice : message });
      await login.enterHomePage(other);
    } else if (isRefused) await pages.openInitialLoginPage(notice);
    else await pages.openClassicLoginFailedPage(error);
  }

  return {
    signal,

    async run(saved) {
      if (signal.aborted) return;
      const { email } = saved;
      logger.info(
        '[startup] enter V2 autologin path (autodiscover + stored token -> loginAccountV2)',
      );
      renewal = renew(saved);
      const outcome = await withStartTimeout(email, renewal);
      if (signal.aborted) return;
      if (outcome.isErr()) {
        await handleFailure(email, outcome.value);
        return;
      }
      await login.runLoginAccountV2(
        { outcome: outcome.value, addAccountFlow: 'firstLogin', signal },
        (error) => handleFailure(email, error),
      );
    },

    renewed: async () => renewal,

    async cancel() {
      stop.abort();
      await pages.openInitialLoginPage();
    },
  };
}
