/*
 * Builds the request client that the application uses, outside its runtime, and signs it in
 * through the service's control instead of a login page. Both HTTP clients and the request client
 * share one token manager, so a renewed token serves them all. Whoever connects to a running
 * service has to call `dispose`; `startTestClient` does so in its own `stop`.
 */
import { ok } from 'corvane-err-utils';
import { ApiGatewayHttpClient } from 'corvane-httpclient';
import {
  buildAuthTokenUrl,
  createAccessTokenManager,
  refreshDesktopAccessToken,
} from 'corvane-login-sdk';
import { type DevService, startDevService } from '../../../dev-service/index.ts';
import { DesktopWebMailServerHttpClient } from '../../../src/main/service/httpClient/index.ts';
import {
  createServiceRequestClient,
  type ServiceRequestClientDependencies,
} from '../../../src/main/service/requestClient/createServiceRequestClient.ts';
import { sampleEmail } from '../common/sampleAccounts.ts';

/** Starts the development service and returns the real request client of its sample account. */
export async function startTestClient(
  dependencies: Partial<ServiceRequestClientDependencies> = {},
) {
  const service = await startDevService();
  // `dispose` is kept out of the returned object, because `stop` calls it, before the service
  // ends.
  const { dispose, ...account } = connectTestClient(service, sampleEmail, dependencies);
  return {
    ...account,
    service,
    async stop() {
      dispose();
      await service.stop();
    },
  };
}

/** Signs in to a running service, for instance as a second account. */
export function connectTestClient(
  service: Pick<DevService, 'url' | 'control'>,
  email: string,
  dependencies: Partial<ServiceRequestClientDependencies> = {},
) {
  const endpoint = {
    authTokenUrl: buildAuthTokenUrl(service.url),
    clientId: 'test',
    userAgent: 'test',
  };
  // These change with each renewal, and the callback below reads the current refresh token from
  // here.
  let { accessToken, refreshToken } = service.control.signIn({ email });
  const expireAtTimeStamp = Date.now() + 3_600_000;

  const { accessTokenManager, dispose } = createAccessTokenManager({
    initialAccessTokenInfo: { accessToken, expireAtTimeStamp },
    async getNewAccessToken() {
      const renewed = await refreshDesktopAccessToken({ ...endpoint, refreshToken });
      // A failed renewal is passed on as a result and leaves both tokens as they were, so the next
      // attempt sends the same refresh token.
      if (renewed.isErr()) return renewed;
      ({ accessToken, refreshToken } = renewed.value);
      return ok({ accessToken, expireAtTimeStamp });
    },
  });
  const settings = { apiPrefix: service.url, accessTokenManager };
  // The overrides are spread last, so a test can replace any of these parts, even an HTTP client.
  const client = createServiceRequestClient({
    webMailServerHttpClient: new DesktopWebMailServerHttpClient({
      ...settings,
      session: { setCookie: async () => undefined },
    }),
    apiGatewayHttpClient: new ApiGatewayHttpClient(settings),
    accessTokenManager,
    apiOrigin: service.url,
    userAgent: endpoint.userAgent,
    ...dependencies,
  });

  return { client, email, accessTokenManager, dispose };
}
