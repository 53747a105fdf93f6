import type { EitherResult } from 'corvane-err-utils';
import { getLoginUrl } from './getLoginUrl.ts';
import { generateCodeVerifierAndChallenge, generateState } from './pkce.ts';
import type { TokenInfo } from './tokenRequests.ts';

export interface SsoUrlParameters {
  ssoGatewayUrl: string;
  lang: string;
  clientId: string;
  /** "email" and "domain" name the user or the organisation; any other method shows a QR code. */
  loginMethod: string;
  email?: string;
  domain?: string;
  idpProtocol?: string;
  deviceId?: string;
  getTokenByAuthCodeAndCodeVerifier: (request: {
    authCode: string;
    codeVerifier: string;
  }) => Promise<EitherResult<TokenInfo>>;
}

/** One attempt to sign in; its verifier never leaves it. */
export interface LoginAttempt {
  /** Comes back with the code; a code that comes with another state is not this attempt's. */
  state: string;
  getTokenByAuthCode: (authCode: string) => Promise<EitherResult<TokenInfo>>;
}

/**
 * Starts a sign-in attempt: returns the URL of its login page and a function that redeems its code.
 */
export function getSsoUrlAndAuthCodeHandler({
  ssoGatewayUrl,
  lang,
  clientId,
  loginMethod,
  email,
  domain,
  idpProtocol,
  deviceId,
  getTokenByAuthCodeAndCodeVerifier,
}: SsoUrlParameters): LoginAttempt & { ssoUrl: string } {
  const { codeVerifier, codeChallenge } = generateCodeVerifierAndChallenge('S256');
  const state = generateState();
  const ssoUrl = getLoginUrl({
    ssoGateway: ssoGatewayUrl,
    state,
    codeChallenge,
    clientId,
    lang,
    deviceId,
    ...parametersOfMethod(loginMethod, { email, domain, idpProtocol }),
  });
  return {
    ssoUrl,
    state,
    getTokenByAuthCode: (authCode) => getTokenByAuthCodeAndCodeVerifier({ authCode, codeVerifier }),
  };
}

function parametersOfMethod(
  loginMethod: string,
  { email, domain, idpProtocol }: Pick<SsoUrlParameters, 'email' | 'domain' | 'idpProtocol'>,
) {
  if (loginMethod === 'email') return { uiLoginMethod: 'email', email };
  if (loginMethod === 'domain') return { domain, idpProtocol };
  return { uiLoginMethod: 'pallwick_qr_code' };
}
