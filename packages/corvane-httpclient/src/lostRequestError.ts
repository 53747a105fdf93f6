/*
 * Turns whatever was thrown while a request was under way into the error record its caller gets.
 * An `HttpRequestError` keeps its system code and, if the response's head had arrived, the HTTP
 * status. Everything else becomes a general network error with the message and the stack only.
 */
import { GlobalErrCode } from 'corvane-err-utils';
import { HttpRequestError } from './httpRequestError.ts';
import { logText } from './logText.ts';
import { normalizeUnknownError } from './normalizeUnknownError.ts';
import type { IRequestError } from './requestError.ts';

/** The error record of a request that got no whole response, whatever was thrown in its place. */
export function lostRequestError(
  apiPath: string,
  exception: unknown,
  traceId?: string,
): IRequestError {
  const { message, stack = '' } = normalizeUnknownError(exception);
  // A cancellation falls through to the general record, so a caller that wants to tell it apart
  // has to look at the kind first.
  if (exception instanceof HttpRequestError && exception.kind !== 'cancelled') {
    const { kind, code, name, httpStatus } = exception;
    return {
      code: codeOfLostRequest(kind),
      reason: logText(
        `apiPath: ${apiPath}, code: ${code}, name: ${name}, error: ${message}, stack: ${stack}`,
      ),
      cause: { code },
      httpStatus,
      traceId,
    };
  }
  return {
    code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
    reason: logText(`apiPath: ${apiPath}, error: ${message}, stack: ${stack}`),
    traceId,
  };
}

/** Distinguishes a timeout from other network failures. */
export function codeOfLostRequest(kind: HttpRequestError['kind']): string {
  return kind === 'timeout'
    ? GlobalErrCode.REQUEST_TIMEOUT
    : GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR;
}
