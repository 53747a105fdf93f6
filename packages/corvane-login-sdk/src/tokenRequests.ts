import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { baseHttpRequest, type IRequestError, isNetworkError } from 'corvane-httpclient';
import { z } from 'zod';

const timeout = 30_000;

/** What the token endpoint returns for an authorisation code or a refresh token. */
export interface TokenInfo {
  accessToken: string;
  refreshToken: string;
  /** How long the access token is good for. */
  expiresInSecond: number;
}

/** Where tokens are requested, and by which client. */
export interface TokenEndpoint {
  authTokenUrl: string;
  clientId: string;
  userAgent: string;
}

const tokenResponse = z.object({
  access_token: z.string().min(1),
  refresh_token: z.string().min(1).optional(),
  // Without a lifetime the token manager assumes its shortest one.
  expires_in: z.coerce.number().catch(0),
});

// Only a bare name may go into the log: descriptions can repeat the code that was refused.
const refusal = z.object({ error: z.string().regex(/^[\w.-]{1,64}$/) });

const credentialErrors: Readonly<Record<string, string>> = {
  invalid_grant: GlobalErrCode.AUTH_REFRESH_ACCESS_TOKEN_AUTH_FAILED,
  invalid_request: GlobalErrCode.AUTH_REFRESH_ACCESS_TOKEN_PARAMS_IS_INVALID,
};

/** Makes the function that exchanges an authorisation code, with its verifier, for tokens. */
export function generateDesktopGetAuthTokenByCodeFunction(endpoint: TokenEndpoint) {
  return async ({
    authCode,
    codeVerifier,
  }: {
    authCode: string;
    codeVerifier: string;
  }): Promise<EitherResult<TokenInfo, IRequestError>> => {
    const tokens = await requestTokens(endpoint, {
      grant_type: 'authorization_code',
      code: authCode,
      code_verifier: codeVerifier,
    });
    if (tokens.isOk() || isNetworkError(tokens.value.code)) return tokens;
    return err({
      ...tokens.value,
      code: GlobalErrCode.AUTH_AUTHCODE_GET_ACCESSTOKEN_FAILED,
    });
  };
}

/** Exchanges a refresh token for new tokens. */
export async function refreshDesktopAccessToken({
  refreshToken,
  ...endpoint
}: TokenEndpoint & { refreshToken: string }): Promise<EitherResult<TokenInfo, IRequestError>> {
  if (refreshToken === '') {
    return err({
      code: GlobalErrCode.AUTH_REFRESH_ACCESS_TOKEN_TOKEN_IS_EMPTY,
      reason: 'there is no refresh token to renew the access token with',
    });
  }
  const tokens = await requestTokens(
    endpoint,
    { grant_type: 'refresh_token', refresh_token: refreshToken },
    refreshToken,
  );
  if (tokens.isOk()) return tokens;
  const { code, detailErrorCode = '' } = tokens.value;
  return err({ ...tokens.value, code: credentialErrors[detailErrorCode] ?? code });
}

/** `knownRefreshToken` stays good when the response brings no new one. */
async function requestTokens(
  { authTokenUrl, clientId, userAgent }: TokenEndpoint,
  grant: Record<string, string>,
  knownRefreshToken?: string,
): Promise<EitherResult<TokenInfo, IRequestError>> {
  const reply = await baseHttpRequest({ timeout })({
    method: 'POST',
    url: authTokenUrl,
    headers: { 'user-agent': userAgent },
    body: new URLSearchParams({ client_id: clientId, ...grant }),
  });
  if (reply.isErr()) return err(refusedTokens(reply.value));

  const { data } = tokenResponse.safeParse(reply.value.responseData);
  const refreshToken = data?.refresh_token ?? knownRefreshToken;
  if (!data || !refreshToken) {
    return err({
      code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
      reason: 'the answer of the token endpoint holds no tokens',
    });
  }
  return ok({
    accessToken: data.access_token,
    refreshToken,
    expiresInSecond: data.expires_in,
  });
}

/** The error without the response's body, which may hold what nobody but the client should read. */
function refusedTokens(error: IRequestError): IRequestError {
  const { code, reason, cause, httpStatus, responseData } = error;
  if (code !== GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR) {
    return { code, reason, cause, httpStatus };
  }
  const detailErrorCode = refusal.safeParse(responseData).data?.error;
  return {
    code,
    reason: `token request refused, http response status: ${httpStatus}, error: ${detailErrorCode ?? ''}`,
    httpStatus,
    detailErrorCode,
  };
}
