import { type BasicError, type EitherResult, isTokenRefused } from 'corvane-err-utils';
import type { AccessTokenManager } from './accessTokenManager.ts';

/** What happened before a request was retried, for the caller's log. */
export type TokenRefreshStep = 'tokenRefused' | 'refreshFailed' | 'repeatFailed';

/**
 * Sends a request in an account's name. When the service refuses the access token, the token is
 * renewed once for all requests that wait for it, and each of them is repeated once.
 */
export async function requestWithTokenRefresh<T, E extends BasicError>(
  accessTokenManager: AccessTokenManager,
  request: () => Promise<EitherResult<T, E>>,
  onStep?: (step: TokenRefreshStep, error: BasicError) => void,
): Promise<EitherResult<T, E | BasicError>> {
  const token = await accessTokenManager.getAccessToken();
  if (token.isErr()) return token;

  const first = await request();
  if (first.isOk() || !isTokenRefused(first.value)) return first;
  onStep?.('tokenRefused', first.value);

  const renewed = await accessTokenManager.refreshAccessToken(token.value);
  if (renewed.isErr()) {
    onStep?.('refreshFailed', renewed.value);
    return first;
  }
  const second = await request();
  if (second.isErr()) onStep?.('repeatFailed', second.value);
  return second;
}
