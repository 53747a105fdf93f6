import { type EitherResult, err, ok } from 'corvane-err-utils';
import {
  gatewayResponseError,
  handleCorVaneGateWayRequestException,
} from './corVaneGatewayErrors.ts';
import type { IRequestError } from './requestError.ts';
import { isFormData, type RequestData } from './requestParameters.ts';
import {
  type RequestConfig,
  ServiceConnection,
  type ServiceConnectionSettings,
  type ServiceRequest,
} from './serviceConnection.ts';

/**
 * Requests the resources of the API gateway, `v2/…`; every operation returns the response's body.
 */
export class ApiGatewayHttpClient {
  readonly #connection: ServiceConnection;

  constructor(settings: ServiceConnectionSettings) {
    this.#connection = new ServiceConnection(settings);
  }

  get(
    url: string,
    query?: RequestData,
    config?: RequestConfig,
  ): Promise<EitherResult<unknown, IRequestError>> {
    return this.#send({ ...config, method: 'GET', apiPath: url, query });
  }

  /** Forms and files travel as they are, everything else as JSON. */
  post(
    url: string,
    body?: unknown,
    config: RequestConfig = {},
  ): Promise<EitherResult<unknown, IRequestError>> {
    const request = { ...config, method: 'POST', apiPath: url };
    if (isFormData(body) || body instanceof Blob) return this.#send({ ...request, body });
    const headers = { 'content-type': 'application/json', ...config.headers };
    return this.#send({ ...request, body: JSON.stringify(body), headers });
  }

  #send(request: ServiceRequest): Promise<EitherResult<unknown, IRequestError>> {
    const { apiPath } = request;
    return this.#connection.send(request, {
      // The gateway sends JSON, so a string is the error page of a proxy.
      read: (response, traceId) =>
        response.isText ? err(gatewayResponseError(apiPath, response, traceId)) : ok(response.body),
      explain: (exception, traceId) =>
        handleCorVaneGateWayRequestException(apiPath, exception, traceId),
    });
  }
}
