import { type EitherResult, err } from 'corvane-err-utils';
import type { AccessTokenManager } from './accessTokenManager.ts';
import { getTraceId } from './getTraceId.ts';
import { HttpRequestError } from './httpRequestError.ts';
import type { IRequestError } from './requestError.ts';
import { type RequestData, serviceUrl } from './requestParameters.ts';
import { type HttpAnswer, type HttpRequest, sendHttpRequest } from './sendHttpRequest.ts';
import { validateRespContent } from './validateRespContent.ts';

const defaultTimeout = 60_000;

/** What every client of the service is built from. */
export interface ServiceConnectionSettings {
  /** The service's base URL. */
  apiPrefix: string;
  accessTokenManager: AccessTokenManager;
  /** Whether each request carries an id of its own, which its error record names as well. */
  enableTraceId?: boolean;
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
export interface AnswerReader<T> {
  /** Reads an answer that arrived with a success status. */
  read(answer: HttpAnswer, traceId?: string): EitherResult<T, IRequestError>;
  /** Makes the error record of everything else. */
  explain(exception: unknown, traceId?: string): IRequestError;
}

/** The road that the requests of all three clients take: token, trace id, block page, mapping. */
export class ServiceConnection {
  private readonly settings: ServiceConnectionSettings;

  constructor(settings: ServiceConnectionSettings) {
    this.settings = settings;
  }

  /** Sends a request in the account's name. Nothing is thrown. */
  async send<T>(
    request: ServiceRequest,
    { read, explain }: AnswerReader<T>,
  ): Promise<EitherResult<T, IRequestError>> {
    const { apiPrefix, accessTokenManager, enableTraceId, timeout } = this.settings;
    const token = await accessTokenManager.getAccessToken();
    if (token.isErr()) return token;

    const { apiPath, query } = request;
    const traceId = enableTraceId ? getTraceId() : undefined;
    const refusal = (answer: HttpAnswer) => {
      const checked = validateRespContent(apiPath, answer);
      return checked.isErr() ? err({ ...checked.value, traceId }) : undefined;
    };
    try {
      const answer = await sendHttpRequest({
        ...request,
        url: serviceUrl(apiPrefix, apiPath, query),
        headers: { ...request.headers, ...ownHeaders(token.value, traceId) },
        timeout: request.timeout ?? timeout ?? defaultTimeout,
      });
      return refusal(answer) ?? read(answer, traceId);
    } catch (exception) {
      const answer = exception instanceof HttpRequestError ? exception.answer : undefined;
      return (answer && refusal(answer)) ?? err(explain(exception, traceId));
    }
  }
}

function ownHeaders(accessToken: string, traceId: string | undefined): Record<string, string> {
  return {
    // Requests that need no sign-in have an empty token.
    ...(accessToken && { authorization: `Bearer ${accessToken}` }),
    ...(traceId && { 'x-trace-id': traceId }),
  };
}
