/** The token endpoint of a sign-in gateway, below the gateway's whole path. */
export function buildAuthTokenUrl(ssoGateway: string): string {
  const { origin, pathname } = new URL(ssoGateway);
  return new URL(`${pathname}/oauth2/v2.0/token.json`.replace('//', '/'), origin).href;
}
