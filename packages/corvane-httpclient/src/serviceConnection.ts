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
  /** Sees every answer first, whatever its status. */
  onAnswer?(answer: HttpAnswer): void;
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
    { onAnswer, read, explain }: AnswerReader<T>,
  ): Promise<EitherResult<T, IRequestError>> {
    const { apiPrefix, accessTokenManager, enableTraceId, timeout } = this.settings;
    const token = await accessTokenManager.getAccessToken();
    if (token.isErr()) return token;

    const { apiPath, query } = request;
    const traceId = enableTraceId ? getTraceId() : undefined;
    let answer: HttpAnswer | undefined;
    let failure: unknown;
    try {
      answer = await sendHttpRequest({
        ...request,
        url: serviceUrl(apiPrefix, apiPath, query),
        headers: { ...request.headers, ...ownHeaders(token.value, traceId) },
        timeout: request.timeout ?? timeout ?? defaultTimeout,
      });
    } catch (exception) {
      failure = exception;
      if (exception instanceof HttpRequestError) answer = exception.answer;
    }

    if (answer) {
      onAnswer?.(answer);
      const checked = validateRespContent(apiPath, answer);
      if (checked.isErr()) return err({ ...checked.value, traceId });
    }
    return answer && !failure ? read(answer, traceId) : err(explain(failure, traceId));
  }
}

function ownHeaders(accessToken: string, traceId: string | undefined): Record<string, string> {
  return {
    // Requests that need no sign-in have an empty token.
    ...(accessToken && { authorization: `Bearer ${accessToken}` }),
    ...(traceId && { 'x-trace-id': traceId }),
  };
}
