/*
 * Sends GET and POST requests through one `ServiceConnection` and leaves the reading of replies
 * and exceptions to the functions in `coreApiErrors.ts`. Along the way it learns from the
 * responses how far the local clock is off, which `getServiceTime` then corrects. Until a response
 * with a readable date has come, that time is simply the local one.
 */
import type { EitherResult } from 'corvane-err-utils';
import { handleCoreApiResponse, handleException } from './coreApiErrors.ts';
import type { IRequestError } from './requestError.ts';
import { type RequestData, toSearchParams } from './requestParameters.ts';
import {
  ServiceConnection,
  type ServiceConnectionSettings,
  type ServiceRequest,
} from './serviceConnection.ts';

export interface CoreApiHttpClientSettings extends ServiceConnectionSettings {
  options?: { acceptEncoding?: string };
}

/** Queries the core API, `v1/…`; both operations return the `data` of the response. */
export class CoreApiHttpClientImpl {
  readonly #connection: ServiceConnection;
  readonly #headers: Record<string, string>;
  /** By how much this computer's clock is ahead of the service's. */
  #aheadMs = 0;

  constructor({ options, ...settings }: CoreApiHttpClientSettings) {
    this.#connection = new ServiceConnection(settings);
    // Without the option the object is empty, and no such header is added.
    this.#headers = options?.acceptEncoding ? { 'accept-encoding': options.acceptEncoding } : {};
  }

  /** The present time by the service's clock, as far as a response has told it. */
  getServiceTime(): number {
    return Date.now() - this.#aheadMs;
  }

  get(
    apiPath: string,
    params?: RequestData,
    signal?: AbortSignal,
  ): Promise<EitherResult<unknown, IRequestError>> {
    return this.#send({ method: 'GET', apiPath, query: params, signal }, params);
  }

  post(apiPath: string, params: RequestData = {}): Promise<EitherResult<unknown, IRequestError>> {
    // The parameters are passed twice: encoded as the body, and as they are for the outline in an
    // error record.
    return this.#send({ method: 'POST', apiPath, body: toSearchParams(params) }, params);
  }

  #send(request: ServiceRequest, params: RequestData | undefined) {
    const { apiPath } = request;
    return this.#connection.send(
      { ...request, headers: this.#headers },
      {
        onResponse: ({ headers }) => {
          // With a local time of 12:00:05 and a date of 12:00:00, the clock is 5000 ms ahead, and
          // `getServiceTime` subtracts that. A missing date parses to NaN and keeps the last known
          // difference.
          const time = Date.parse(headers.get('date') ?? '');
          if (!Number.isNaN(time)) this.#aheadMs = Date.now() - time;
        },
        read: (response, traceId) => handleCoreApiResponse(apiPath, response, traceId),
        explain: (exception, traceId) => handleException(apiPath, exception, params, traceId),
      },
    );
  }
}
