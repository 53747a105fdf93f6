import { setTimeout as wait } from 'node:timers/promises';
import { type EitherResult, ok } from 'corvane-err-utils';
import type { AccessTokenManager } from 'corvane-httpclient';
import {
  type AccessTokenInfo,
  buildAuthTokenUrl,
  createAccessTokenManager,
  refreshDesktopAccessToken,
  type TokenInfo,
} from 'corvane-login-sdk';
import { emailKey } from 'corvane-spec';
import { getLogger } from '../../monitor/logger.ts';
import { requestErrorToString } from '../../monitor/requestErrorToString.ts';
import { AppConfigKey, type UserStorage } from '../storage/index.ts';
import type { AccountCredentials, AccountInstanceParameters } from './accountInstance.ts';
import { getAutoDiscoverUrls } from './getAutoDiscoverUrls.ts';

const logger = getLogger('main.service.accountInstance');

/** How long an account that ends waits for a renewal under way. */
const renewalTimeoutMs = 3000;

/** Keeps an account's access token fresh with the refresh token that is stored for it. */
export function createAccountTokens({
  parameters,
  userStorage,
  ssoGateway,
  userAgent,
  lifecycleSignal,
}: {
  parameters: AccountInstanceParameters;
  userStorage: UserStorage;
  ssoGateway: string;
  userAgent: string;
  lifecycleSignal: AbortSignal;
}): { accessTokenManager: AccessTokenManager; dispose: () => Promise<void> } {
  const { clientId, auth } = parameters;
  const readRefreshToken = () => userStorage.getAppConfig(AppConfigKey.RefreshToken);
  let lastRead: string | undefined;
  let renewal: Promise<EitherResult<AccessTokenInfo>> | undefined;
  let earlierRenewal = parameters.mode === 'resumeLogin' ? parameters.renewal : undefined;

  const credentials: AccountCredentials = {
    accountId: emailKey(parameters.email),
    getAutoDiscoverUrls: () =>
      getAutoDiscoverUrls(userStorage, parameters.configuredAutoDiscoverUrls),
    async getRefreshToken() {
      const stored = await readRefreshToken();
      lastRead = stored.isOk() ? stored.value : undefined;
      return stored;
    },
    async deleteRefreshToken() {
      const stored = await readRefreshToken();
      // Its user may have signed in again since it was tried.
      const isAnother = stored.isOk() && stored.value !== lastRead;
      return isAnother ? ok() : userStorage.deleteRefreshToken();
    },
  };

  async function refresh(): Promise<EitherResult<AccessTokenInfo>> {
    const stored = await credentials.getRefreshToken();
    const refreshed = await refreshDesktopAccessToken({
      authTokenUrl: buildAuthTokenUrl(ssoGateway),
      clientId,
      userAgent,
      refreshToken: (stored.isOk() && stored.value) || '',
    });
    return refreshed.applyOnOk(toAccessTokenInfo);
  }

  async function renew(): Promise<EitherResult<AccessTokenInfo>> {
    const earlier = await earlierRenewal;
    earlierRenewal = undefined;
    if (earlier?.isOk()) return earlier.applyOnOk(toAccessTokenInfo);
    const refreshed = await refresh();
    const renewed =
      refreshed.isOk() || lifecycleSignal.aborted
        ? refreshed
        : await auth.relogin(lifecycleSignal, credentials);
    if (renewed.isErr() || !renewed.value.refreshToken) return renewed;
    const { refreshToken } = renewed.value;
    const kept = await userStorage.setAppConfig(AppConfigKey.RefreshToken, refreshToken);
    if (kept.isErr()) {
      logger.error(`persist refresh token failed: ${requestErrorToString(kept.value)}`);
    }
    return renewed;
  }

  const { accessTokenManager, dispose } = createAccessTokenManager({
    initialAccessTokenInfo:
      parameters.mode === 'newLogin' ? toAccessTokenInfo(parameters.login.tokenInfo) : undefined,
    getNewAccessToken() {
      renewal = renew();
      return renewal;
    },
  });
  return {
    accessTokenManager,
    async dispose() {
      dispose();
      // The service may have replaced the stored login already; without the new one it is lost.
      await Promise.race([renewal, wait(renewalTimeoutMs, undefined, { ref: false })]);
    },
  };
}

function toAccessTokenInfo({ accessToken, refreshToken, expiresInSecond }: TokenInfo) {
  return { accessToken, refreshToken, expireAtTimeStamp: Date.now() + expiresInSecond * 1000 };
}
