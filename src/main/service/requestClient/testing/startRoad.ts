/*
 * Sets up a signed-in account for tests: it starts the development service, signs in, builds a
 * token manager and wires both HTTP clients and the request client to it. The current token pair
 * lives in two variables that each renewal replaces. The caller has to call stop when done.
 */
import { ok } from 'corvane-err-utils';
import { ApiGatewayHttpClient } from 'corvane-httpclient';
import {
  buildAuthTokenUrl,
  createAccessTokenManager,
  refreshDesktopAccessToken,
} from 'corvane-login-sdk';
import { startDevService } from '../../../../../dev-service/index.ts';
import { DesktopWebMailServerHttpClient } from '../../httpClient/index.ts';
import {
  createDesktopRequestClient,
  type DesktopRequestClientDependencies,
} from '../createDesktopRequestClient.ts';

/** Starts the stand-in service and gives the request client of an account that is signed in there. */
export async function startRoad(dependencies: Partial<DesktopRequestClientDependencies> = {}) {
  const service = await startDevService();
  const email = 'clara.whitfield@northmere.example';
  const endpoint = {
    authTokenUrl: buildAuthTokenUrl(service.url),
    clientId: 'test',
    userAgent: 'test',
  };
  // Reassigned on renewal, because the next renewal must use the latest refresh token.
  let { accessToken, refreshToken } = service.control.signIn({ email });
  // One hour from the start, in milliseconds; renewed tokens are given this same time.
  const expireAtTimeStamp = Date.now() + 3_600_000;

  const { accessTokenManager, dispose } = createAccessTokenManager({
    initialAccessTokenInfo: { accessToken, expireAtTimeStamp },
    async getNewAccessToken() {
      const renewed = await refreshDesktopAccessToken({ ...endpoint, refreshToken });
      if (renewed.isErr()) return renewed;
      // The parentheses make this an assignment to the outer variables; without them the brace
      // would open a block.
      ({ accessToken, refreshToken } = renewed.value);
      return ok({ accessToken, expireAtTimeStamp });
    },
  });
  // Shared by both HTTP clients, so they use the same tokens and service.
  const settings = { apiPrefix: service.url, accessTokenManager };
  const client = createDesktopRequestClient({
    webMailServerHttpClient: new DesktopWebMailServerHttpClient({
      ...settings,
      session: { setCookie: async () => undefined },
    }),
    apiGatewayHttpClient: new ApiGatewayHttpClient(settings),
    accessTokenManager,
    apiOrigin: service.url,
    ...dependencies,
  });

  return {
    client,
    email,
    service,
    async stop() {
      // The token manager is disposed of before the service that it renews from goes away.
      dispose();
      await service.stop();
    },
  };
}
