export interface LoginUrlParameters {
  ssoGateway: string;
  state: string;
  codeChallenge: string;
  clientId: string;
  lang: string;
  redirectUri?: string;
  email?: string;
  domain?: string;
  /** The protocol of the organisation's identity provider; goes with `domain`. */
  idpProtocol?: string;
  ssoTicket?: string;
  deviceId?: string;
  uiLoginMethod?: string;
  uiColorScheme?: string;
}

/** The URL of the login page for one attempt to sign in. */
export function getLoginUrl(parameters: LoginUrlParameters): string {
  const { domain, deviceId } = parameters;
  const query: [string, string | undefined][] = [
    ['response_type', 'code'],
    ['state', parameters.state],
    ['code_challenge', parameters.codeChallenge],
    ['code_challenge_method', 'S256'],
    ['client_id', parameters.clientId],
    ['lang', parameters.lang],
    ['redirect_uri', parameters.redirectUri],
    ['email', parameters.email],
    ['domain', domain],
    ['idp_protocol', domain && parameters.idpProtocol],
    ['sso_ticket', parameters.ssoTicket],
    ['device_id', deviceId],
    ['device_id_type', deviceId && 'UUID'],
    ['ui_login_method', parameters.uiLoginMethod],
    ['ui_color_scheme', parameters.uiColorScheme],
  ];
  const url = new URL('oauth2/v2.0/login.json', parameters.ssoGateway);
  for (const [name, value] of query) if (value) url.searchParams.append(name, value);
  return url.href;
}
