import { type EitherResult, err, keltoBlockedErrorCode, ok } from 'corvane-err-utils';
import type { HttpResponse } from './httpResponse.ts';
import { isKeltoBlockResponse } from './isKeltoBlockResponse.ts';
import { logText } from './logText.ts';
import type { IRequestError } from './requestError.ts';

/** Refuses a response whose body is the anti-bot gateway's block page. */
export function validateRespContent(
  apiPath: string,
  { status, body, isText }: HttpResponse,
): EitherResult<undefined, IRequestError> {
  if (!isText || !isKeltoBlockResponse(body)) return ok();
  return err({
    code: keltoBlockedErrorCode(body),
    reason: logText(
      `response data is invalid, kelto block. http response status: ${status}, request uri: ${apiPath}`,
    ),
    httpStatus: status,
  });
}
