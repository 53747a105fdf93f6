import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type AutoDiscoverError,
  getServerEntryPointAndConfig,
  type ServerEntryPointAndConfig,
} from './getServerEntryPointAndConfig.ts';
import { getSsoUrlAndAuthCodeHandler, type LoginAttempt } from './getSsoUrlAndAuthCodeHandler.ts';
import { generateDesktopGetAuthTokenByCodeFunction } from './tokenRequests.ts';

export interface LoginInfoParameters {
  autoDiscoverUrls: readonly string[];
  clientId: string;
  userAgent: string;
  lang: string;
  /** "email", "pallwickQrCode", or any other name for signing in by an organisation's domain. */
  method: string;
  email?: string;
  domain?: string;
  idpProtocol?: string;
  deviceId?: string;
}

/** All that an attempt to sign in needs, from its first page to its tokens. */
export interface LoginInfo {
  loginPage: {
    /** Whether the page opens in the system's browser or in a view of the application. */
    openType: 'external' | 'inApp';
    url: string;
  };
  auth: LoginAttempt;
  serverEntryPointAndConfig: ServerEntryPointAndConfig;
}

/** Finds the service of a user or an organisation and begins an attempt to sign in there. */
export async function getLoginInfo({
  autoDiscoverUrls,
  method,
  email,
  domain,
  idpProtocol,
  deviceId,
  ...client
}: LoginInfoParameters): Promise<EitherResult<LoginInfo, AutoDiscoverError>> {
  const isByEmail = method === 'email';
  const found = await getServerEntryPointAndConfig({
    urls: autoDiscoverUrls,
    ...client,
    ...(isByEmail ? { email } : { domain }),
  });
  if (found.isErr()) return found;

  const { serverEntryPoint, customConfig } = found.value;
  if (customConfig.OAuthEnable === 'false') {
    return err({
      code: GlobalErrCode.AUTH_AUTODISCOVER_UNSUPPORTED_AUTH_TYPE,
      reason: 'unsupported auth type',
    });
  }

  const { ssoGateway } = serverEntryPoint;
  const { clientId, userAgent, lang } = client;
  const { ssoUrl, ...auth } = getSsoUrlAndAuthCodeHandler({
    ssoGatewayUrl: ssoGateway,
    clientId,
    lang,
    deviceId,
    loginMethod: isByEmail || method === 'pallwickQrCode' ? method : 'domain',
    email,
    domain,
    idpProtocol,
    getTokenByAuthCodeAndCodeVerifier: generateDesktopGetAuthTokenByCodeFunction({
      clientId,
      userAgent,
      authTokenUrl: new URL('oauth2/v2.0/token.json', ssoGateway).href,
    }),
  });
  const opensInBrowser = isByEmail && customConfig.browserLoginEnable === 'true';
  return ok({
    loginPage: { openType: opensInBrowser ? 'external' : 'inApp', url: ssoUrl },
    auth,
    serverEntryPointAndConfig: found.value,
  });
}
