import type { EitherResult } from 'corvane-err-utils';
import type { IRequestError, RequestConfig } from 'corvane-httpclient';
import { type Endpoint, type RequestKey, requestEndpoints } from 'corvane-interface';
import { readResponse } from 'corvane-interface/responses';
import { serializeQuery } from 'corvane-utils';
import type { NewerBodies } from '../../contracts/convertedBodies.ts';
import type { RequestRecord, ServiceResponseBody } from '../../requestContracts.ts';
import type { RequestRoutesDependencies } from '../requestRoutes.ts';
import { fillPath, type PathIds } from './fillPath.ts';

export interface ServiceCallOptions extends Pick<RequestConfig, 'headers' | 'timeout'> {
  ids?: PathIds;
  /** How ids are written into the path; as URI components when absent. */
  escapeId?: (id: string) => string;
  /** Parameters beside a form. */
  query?: Readonly<Record<string, string | undefined>>;
}

type RequestData = RequestRecord | FormData | Blob;
type Response<Body> = Promise<EitherResult<Body, IRequestError>>;

/** Sends a record, a form or a file to the web-mail server or the API gateway. */
export type ServiceCall = <Key extends RequestKey>(
  key: Key,
  data: RequestData,
  options?: ServiceCallOptions,
) => Response<ServiceResponseBody<Key>>;

/** The same for accounts that have the newer interface of a key. */
export type NewerServiceCall = <Key extends keyof NewerBodies>(
  key: Key,
  data: RequestData,
  options?: ServiceCallOptions,
) => Response<NewerBodies[Key]>;

/** Makes the calls over an account's clients. */
export function createServiceCalls({
  webMailServerHttpClient,
  apiGatewayHttpClient,
}: Pick<RequestRoutesDependencies, 'webMailServerHttpClient' | 'apiGatewayHttpClient'>): {
  call: ServiceCall;
  callNewer: NewerServiceCall;
} {
  function send(
    endpoint: Endpoint,
    path: string,
    data: object,
    config: RequestConfig,
  ): Response<unknown> {
    if (endpoint.interface === 'webmail') {
      return webMailServerHttpClient.post(path, { ...data }, config);
    }
    if (endpoint.method === 'GET') return apiGatewayHttpClient.get(path, { ...data }, config);
    return apiGatewayHttpClient.post(path, data, config);
  }

  async function call<Body>(
    key: RequestKey,
    data: object,
    { ids = {}, escapeId, query, ...config }: ServiceCallOptions = {},
    newer?: Endpoint,
  ): Response<Body> {
    const endpoint = newer ?? requestEndpoints[key];
    const path = fillPath(endpoint.path, ids, escapeId);
    if (path.isErr()) return path;
    const url = query ? `${path.value}?${serializeQuery(query)}` : path.value;
    const response = await send(endpoint, url, data, config);
    if (response.isErr()) return response;
    return readResponse<Body>(key, response.value, newer && `${key}Newer`);
  }

  return {
    call: (key, data, options) => call(key, data, options),
    callNewer: (key, data, options) => call(key, data, options, requestEndpoints[key].newer),
  };
}
