import { type EitherResult, err } from 'corvane-err-utils';
import type { AccessTokenManager } from './accessTokenManager.ts';
import { getTraceId } from './getTraceId.ts';
import { HttpRequestError } from './httpRequestError.ts';
import type { HttpResponse } from './httpResponse.ts';
import type { IRequestError } from './requestError.ts';
import { type RequestData, serviceUrl } from './requestParameters.ts';
import { type HttpRequest, sendHttpRequest } from './sendHttpRequest.ts';
import { validateRespContent } from './validateRespContent.ts';

const defaultTimeout = 60_000;

/** What every client of the service is built from. */
export interface ServiceConnectionSettings {
  /** The service's base URL. */
  apiPrefix: string;
  accessTokenManager: AccessTokenManager;
  /** Whether each request carries an id of its own, which its error record names as well. */
  enableTraceId?: boolean;
  /** For the main process; a page sends its browser's. */
  userAgent?: string;
  /** Milliseconds that a request may take; one minute when absent. */
  timeout?: number;
}

/** What a caller may set for a single request. */
export type RequestConfig = Pick<HttpRequest, 'headers' | 'timeout' | 'signal'>;

export interface ServiceRequest extends RequestConfig {
  method: string;
  apiPath: string;
  query?: RequestData;
  body?: HttpRequest['body'];
}

/** How one of the service's interfaces tells success from failure. */
export interface ResponseReader<T> {
  /** Sees every response first, whatever its status. */
  onResponse?(response: HttpResponse): void;
  /** Reads a response that arrived with a success status. */
  read(response: HttpResponse, traceId?: string): EitherResult<T, IRequestError>;
  /** Makes the error record of everything else. */
  explain(exception: unknown, traceId?: string): IRequestError;
}

/** The path that the requests of all three clients take: token, trace id, block page, mapping. */
export class ServiceConnection {
  readonly #settings: ServiceConnectionSettings;

  constructor(settings: ServiceConnectionSettings) {
    this.#settings = settings;
  }

  /** Sends a request in the account's name. Nothing is thrown. */
  async send<T>(
    request: ServiceRequest,
    { onResponse, read, explain }: ResponseReader<T>,
  ): Promise<EitherResult<T, IRequestError>> {
    const { apiPrefix, accessTokenManager, enableTraceId, timeout, userAgent } = this.#settings;
    const token = await accessTokenManager.getAccessToken();
    if (token.isErr()) return token;

    const { apiPath, query } = request;
    const traceId = enableTraceId ? getTraceId() : undefined;
    let response: HttpResponse | undefined;
    let failure: unknown;
    try {
      response = await sendHttpRequest({
        ...request,
        url: serviceUrl(apiPrefix, apiPath, query),
        headers: {
          ...(userAgent && { 'user-agent': userAgent }),
          ...request.headers,
          ...ownHeaders(token.value, traceId),
        },
        timeout: request.timeout ?? timeout ?? defaultTimeout,
      });
    } catch (exception) {
      failure = exception;
      if (exception instanceof HttpRequestError) response = exception.response;
    }

    if (response) {
      onResponse?.(response);
      const checked = validateRespContent(apiPath, response);
      if (checked.isErr()) return err({ ...checked.value, traceId });
    }
    return response && !failure ? read(response, traceId) : err(explain(failure, traceId));
  }
}

function ownHeaders(accessToken: string, traceId: string | undefined): Record<string, string> {
  return {
    // Requests that need no sign-in have an empty token.
    ...(accessToken && { authorization: `Bearer ${accessToken}` }),
    ...(traceId && { 'x-trace-id': traceId }),
  };
}
