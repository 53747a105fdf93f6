/*
 * Sends a request and turns every outcome into a result, so that callers need not catch a failed
 * request. A success and an exception that carries a response take the same path, and `failed`
 * remembers which it was. That lets one check for the block page serve both before the outcome is
 * decided.
 */
import {
  type EitherResult,
  err,
  GlobalErrCode,
  keltoBlockedErrorCode,
  ok,
} from 'corvane-err-utils';
import { HttpRequestError } from './httpRequestError.ts';
import type { HttpResponse } from './httpResponse.ts';
import { isKeltoBlockResponse } from './isKeltoBlockResponse.ts';
import { describeResponse } from './logText.ts';
import { lostRequestError } from './lostRequestError.ts';
import type { IRequestError } from './requestError.ts';
import { type HttpRequest, sendHttpRequest } from './sendHttpRequest.ts';
import { withoutQuery } from './withoutQuery.ts';

export type BaseHttpRequestOptions = Pick<HttpRequest, 'timeout' | 'withCredentials'>;
export type BaseHttpRequestConfig = Omit<HttpRequest, 'timeout' | 'withCredentials'>;

/** Makes a function that sends plain HTTP requests, to any host and without an access token. */
export function baseHttpRequest(options: BaseHttpRequestOptions) {
  return async (
    request: BaseHttpRequestConfig,
  ): Promise<EitherResult<{ responseData: unknown }, IRequestError>> => {
    const requestMethod = request.method;
    let response: HttpResponse;
    let failed = false;
    try {
      // The options come last, so they win over fields of the same name in the request.
      response = await sendHttpRequest({ ...request, ...options });
    } catch (exception) {
      // Without a response there is no status or body to report, so this case ends here.
      if (!(exception instanceof HttpRequestError && exception.response)) {
        const requestUrl = withoutQuery(request.url);
        return err({ ...lostRequestError(requestUrl, exception), requestUrl, requestMethod });
      }
      response = exception.response;
      failed = true;
    }

    const responseData = response.body;
    // The response's own URL comes first, as it can differ after a redirect; an empty one gives
    // way to the requested URL.
    const requestUrl = withoutQuery(response.url || request.url);
    const details = { httpStatus: response.status, responseData, requestUrl, requestMethod };
    const page = await pageOf(response);
    if (isKeltoBlockResponse(page)) {
      return err({
        ...details,
        code: keltoBlockedErrorCode(page),
        reason: 'request was blocked by kelto',
        traceId: response.headers.get('x-trace-id') ?? undefined,
      });
    }
    // Must follow the check above, since a block page can arrive with status 200.
    if (!failed) return ok({ responseData });
    return err({
      ...details,
      code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
      reason: describeResponse(requestUrl, response),
    });
  };
}

/** The text of a response that is a page, which can also arrive where a picture was requested. */
async function pageOf({ body, isText }: HttpResponse): Promise<unknown> {
  // Other blobs are not read as text, which spares decoding large pictures.
  if (body instanceof Blob && body.type.startsWith('text/html')) return body.text();
  return isText ? body : undefined;
}
