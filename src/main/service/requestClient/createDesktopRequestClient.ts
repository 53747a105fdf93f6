import type { EitherResult } from 'corvane-err-utils';
import { requestWithTokenRefresh } from 'corvane-httpclient';
import type { RequestKey } from 'corvane-interface';
import type { RequestAnswer, RequestClient, RequestParameters } from 'corvane-request-routes';
import { getRequestRoutes, type RequestRoutesDependencies } from 'corvane-request-routes/node';

export type DesktopRequestClientDependencies = RequestRoutesDependencies;

/** Makes the request client of one account, through which all its features reach the service. */
export function createDesktopRequestClient(
  dependencies: DesktopRequestClientDependencies,
): RequestClient {
  const routes = getRequestRoutes(dependencies);

  function request<Key extends RequestKey>(
    key: Key,
    parameters: RequestParameters<Key>,
  ): Promise<EitherResult<RequestAnswer<Key>>> {
    return requestWithTokenRefresh(dependencies.accessTokenManager, () => routes[key](parameters));
  }
  return { request };
}
