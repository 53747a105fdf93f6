import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { ApiGatewayHttpClient, WebMailServerHttpClientWithAccessToken } from 'corvane-httpclient';
import { startTestServer } from 'corvane-httpclient/testing';
import { getRequestRoutes } from '../getRequestRoutes.ts';
import type { RoutesConfig } from '../requestRoutes.ts';

/** Routes over a server that responds as a test wants it; files are taken as pages hold them. */
export async function startRoutes() {
  const server = await startTestServer();
  const getToken = async () => ok('tok-1');
  const accessTokenManager = { getAccessToken: getToken, refreshAccessToken: getToken };
  const settings = { apiPrefix: server.url, accessTokenManager };
  const config: RoutesConfig = {
    enableMailGroupInfoOpenApi: false,
    enableMailDeliveryStatusOpenApi: false,
    enableBigAttachItemQuery: false,
  };
  const routes = getRequestRoutes({
    webMailServerHttpClient: new WebMailServerHttpClientWithAccessToken(settings),
    apiGatewayHttpClient: new ApiGatewayHttpClient(settings),
    accessTokenManager,
    apiOrigin: server.url,
    userAgent: 'Client/1',
    getRoutesConfig: async () => config,
    openFile: async (file) =>
      file.type === 'file'
        ? ok(file.file)
        : err({ code: GlobalErrCode.FILE_DO_NOT_EXIST, reason: 'file not exist' }),
  });

  return {
    routes,
    server,
    config,
    /** Sends the same response to every request from now on, and forgets what arrived so far. */
    response(body: unknown, status = 200) {
      server.requests.length = 0;
      server.respondWith(() => ({ status, body }));
    },
  };
}
