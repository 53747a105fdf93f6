import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { AccessTokenManager } from 'corvane-httpclient';

/** The shortest lifetime that a token is given, and the shortest wait before it is renewed. */
export const minExpireTime = 20 * 60 * 1000;
/** How long before its end a token is renewed. */
export const refreshTokenLeadTime = 10 * 60 * 1000;
/** A timer that is set for longer goes off at once. */
const longestDelay = 2 ** 31 - 1;

export interface AccessTokenInfo {
  accessToken: string;
  /** Milliseconds since 1970. */
  expireAtTimeStamp: number;
  refreshToken?: string;
}

export interface AccessTokenManagerParameters {
  /** What a sign-in has just brought; without it the first request renews. */
  initialAccessTokenInfo?: AccessTokenInfo;
  getNewAccessToken: () => Promise<EitherResult<AccessTokenInfo>>;
}

/**
 * Keeps one account's access token fresh; however many callers wait, one renewal runs at a time.
 */
export function createAccessTokenManager({
  initialAccessTokenInfo,
  getNewAccessToken,
}: AccessTokenManagerParameters): {
  accessTokenManager: AccessTokenManager;
  dispose: () => void;
} {
  let current = { accessToken: '', expireAtTimeStamp: 0 };
  let timer: ReturnType<typeof setTimeout> | undefined;
  let renewal: Promise<EitherResult<string>> | undefined;
  let isDisposed = false;

  function keep({ accessToken, expireAtTimeStamp }: AccessTokenInfo): void {
    const lifetime = Math.max(expireAtTimeStamp - Date.now(), minExpireTime);
    current = { accessToken, expireAtTimeStamp: Date.now() + lifetime };
    clearTimeout(timer);
    const delay = Math.max(lifetime - refreshTokenLeadTime, minExpireTime);
    timer = setTimeout(renew, Math.min(delay, longestDelay));
  }

  async function requestToken(): Promise<EitherResult<string>> {
    const renewed = await getNewAccessToken();
    if (renewed.isErr()) return renewed;
    if (!isDisposed) keep(renewed.value);
    return ok(renewed.value.accessToken);
  }

  function renew(): Promise<EitherResult<string>> {
    if (isDisposed) {
      return Promise.resolve(
        err({
          code: GlobalErrCode.AUTH_TOKEN_MANAGER_DESTROYED,
          reason: 'the account of this access token was released',
        }),
      );
    }
    renewal ??= requestToken().finally(() => {
      renewal = undefined;
    });
    return renewal;
  }

  if (initialAccessTokenInfo) keep(initialAccessTokenInfo);

  async function getAccessToken(): Promise<EitherResult<string>> {
    return Date.now() < current.expireAtTimeStamp ? ok(current.accessToken) : renew();
  }

  async function refreshAccessToken(refusedToken?: string): Promise<EitherResult<string>> {
    const isOutdated = refusedToken !== undefined && refusedToken !== current.accessToken;
    return isOutdated && !renewal ? getAccessToken() : renew();
  }

  return {
    accessTokenManager: { getAccessToken, refreshAccessToken },
    dispose() {
      isDisposed = true;
      clearTimeout(timer);
    },
  };
}
