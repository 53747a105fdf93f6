import type { EitherResult } from 'corvane-err-utils';
import type { AccessTokenManager } from 'corvane-httpclient';

/** Sends a download request, and once more with a renewed token if the first one is refused. */
export async function withAccessToken<T>(
  accessTokenManager: AccessTokenManager,
  request: (token: string) => Promise<EitherResult<T>>,
): Promise<EitherResult<T>> {
  const token = await accessTokenManager.getAccessToken();
  if (token.isErr()) return token;
  const response = await request(token.value);
  if (response.isOk() || response.value.code !== 'http:401') return response;
  const renewed = await accessTokenManager.refreshAccessToken(token.value);
  return renewed.isErr() ? renewed : request(renewed.value);
}
