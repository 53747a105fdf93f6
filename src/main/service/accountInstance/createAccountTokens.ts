import type { EitherResult } from 'corvane-err-utils';
import {
  type AccessTokenInfo,
  buildAuthTokenUrl,
  createAccessTokenManager,
  refreshDesktopAccessToken,
  type TokenInfo,
} from 'corvane-login-sdk';
import { getLogger } from '../../monitor/logger.ts';
import { requestErrorToString } from '../../monitor/requestErrorToString.ts';
import { AppConfigKey, accountKey, type UserStorage } from '../storage/index.ts';
import type { AccountCredentials, AccountInstanceParameters } from './accountInstance.ts';

const logger = getLogger('main.service.accountInstance');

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
}): ReturnType<typeof createAccessTokenManager> {
  const { clientId, auth } = parameters;
  const credentials: AccountCredentials = {
    accountId: accountKey(parameters.email),
    getRefreshToken: () => userStorage.getAppConfig(AppConfigKey.RefreshToken),
    deleteRefreshToken: () => userStorage.deleteRefreshToken(),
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

  return createAccessTokenManager({
    initialAccessTokenInfo:
      parameters.mode === 'newLogin' ? toAccessTokenInfo(parameters.login.tokenInfo) : undefined,
    async getNewAccessToken() {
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
    },
  });
}

function toAccessTokenInfo({ accessToken, refreshToken, expiresInSecond }: TokenInfo) {
  return { accessToken, refreshToken, expireAtTimeStamp: Date.now() + expiresInSecond * 1000 };
}
