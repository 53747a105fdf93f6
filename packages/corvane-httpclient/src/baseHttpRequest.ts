import {
  type EitherResult,
  err,
  GlobalErrCode,
  keltoBlockedErrorCode,
  ok,
} from 'corvane-err-utils';
import { HttpRequestError } from './httpRequestError.ts';
import { isKeltoBlockResponse } from './isKeltoBlockResponse.ts';
import { describeAnswer } from './logText.ts';
import { lostRequestError } from './lostRequestError.ts';
import type { IRequestError } from './requestError.ts';
import { type HttpAnswer, type HttpRequest, sendHttpRequest } from './sendHttpRequest.ts';
import { withoutQuery } from './withoutQuery.ts';

export type BaseHttpRequestOptions = Pick<HttpRequest, 'timeout' | 'withCredentials'>;
export type BaseHttpRequestConfig = Omit<HttpRequest, 'timeout' | 'withCredentials'>;

/** Makes a function that sends plain HTTP requests, to any host and without an access token. */
export function baseHttpRequest(options: BaseHttpRequestOptions) {
  return async (
    request: BaseHttpRequestConfig,
  ): Promise<EitherResult<{ responseData: unknown }, IRequestError>> => {
    const requestMethod = request.method;
    let answer: HttpAnswer;
    let failed = false;
    try {
      answer = await sendHttpRequest({ ...request, ...options });
    } catch (exception) {
      if (!(exception instanceof HttpRequestError && exception.answer)) {
        const requestUrl = withoutQuery(request.url);
        return err({ ...lostRequestError(requestUrl, exception), requestUrl, requestMethod });
      }
      answer = exception.answer;
      failed = true;
    }

    const responseData = answer.body;
    const requestUrl = withoutQuery(answer.url || request.url);
    const details = { httpStatus: answer.status, responseData, requestUrl, requestMethod };
    const page = await pageOf(answer);
    if (isKeltoBlockResponse(page)) {
      return err({
        ...details,
        code: keltoBlockedErrorCode(page),
        reason: 'request was blocked by kelto',
        traceId: answer.headers.get('x-trace-id') ?? undefined,
      });
    }
    if (!failed) return ok({ responseData });
    return err({
      ...details,
      code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
      reason: describeAnswer(requestUrl, answer),
    });
  };
}

/** The text of an answer that is a page, which can also arrive where a picture was asked for. */
async function pageOf({ body, isText }: HttpAnswer): Promise<unknown> {
  if (body instanceof Blob && body.type.startsWith('text/html')) return body.text();
  return isText ? body : undefined;
}
