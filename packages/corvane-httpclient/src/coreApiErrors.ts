/*
 * Turns the outcomes of core API requests into results and error records. A reply that arrived
 * normally is judged by the result code in its body, while an exception is sorted by what is known
 * about it: foreign error, cancellation, error response or lost request. The order of these checks
 * matters, as each one relies on the earlier cases being gone.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { HttpRequestError } from './httpRequestError.ts';
import { describeResponse, logText, outlineRequestData } from './logText.ts';
import { codeOfLostRequest } from './lostRequestError.ts';
import { normalizeUnknownError } from './normalizeUnknownError.ts';
import { fieldsOf, textOf } from './record.ts';
import type { IRequestError } from './requestError.ts';

/** The code of a core API request that its caller cancelled. */
export const requestCancelledCode = 'REQUEST_CANCELLED';

/**
 * Compared with `resultCode` in the body, not with the HTTP status: a reply with status 200 and
 * `resultCode` 500 is an error.
 */
const successCode = 200;
const prefix = '[CoreApiHttpClientImpl] ';

/** Reads the core API's response: its `data`, or what its result code says went wrong. */
export function handleCoreApiResponse(
  apiPath: string,
  reply: { status: number; body: unknown },
  traceId?: string,
): EitherResult<unknown, IRequestError> {
  const { resultCode, resultMsg, data } = fieldsOf(reply.body);
  // The comparison is strict, so the text '200' does not count as success.
  if (resultCode === successCode) return ok(data);
  return err({
    code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
    reason: logText(
      `response data resultCode is : ${resultCode}, http response status: ${reply.status}, request uri: ${apiPath}`,
    ),
    resultCode: typeof resultCode === 'number' ? resultCode : textOf(resultCode),
    resultMsg: textOf(resultMsg),
    traceId,
  });
}

/** The error record of a core API request that threw. */
export function handleException(
  apiPath: string,
  exception: unknown,
  requestData: unknown,
  traceId?: string,
): IRequestError {
  const { message, stack = '' } = normalizeUnknownError(exception);
  const sent = `request data: ${outlineRequestData(requestData)}`;
  // Anything else that was thrown gets the network code too, and its stack goes into the reason to
  // tell the cases apart.
  if (!(exception instanceof HttpRequestError)) {
    return {
      code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR,
      reason: logText(`${prefix}apiPath: ${apiPath}, err: ${message}, ${sent}, stack: ${stack}`),
      traceId,
    };
  }
  const { kind, response: reply, code, name } = exception;
  // Comes before the look at the response, so a cancelled request keeps its own code in any case.
  if (kind === 'cancelled') {
    const reason = logText(`${prefix}apiPath: ${apiPath}, the request was cancelled`);
    return { code: requestCancelledCode, reason, traceId };
  }
  if (reply) {
    // An error response may name its message in either field; `resultMsg` wins if it holds text.
    const { resultMsg, message: bodyMessage } = fieldsOf(reply.body);
    return {
      code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
      reason: `${prefix}${describeResponse(apiPath, reply)}, ${sent}`,
      message: textOf(resultMsg) ?? textOf(bodyMessage),
      httpStatus: reply.status,
      traceId,
    };
  }
  const failure = `apiPath: ${apiPath}, code: ${code}, name: ${name}, error: ${message}`;
  // A timeout is reported without the outline of the request data.
  const details = kind === 'timeout' ? failure : `${failure}, ${sent}`;
  return {
    code: codeOfLostRequest(kind),
    reason: logText(`${prefix}${details}, stack: ${stack}`),
    traceId,
  };
}
