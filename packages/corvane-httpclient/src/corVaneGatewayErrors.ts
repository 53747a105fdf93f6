import { GlobalErrCode } from 'corvane-err-utils';
import { HttpRequestError } from './httpRequestError.ts';
import { describeResponse } from './logText.ts';
import { lostRequestError } from './lostRequestError.ts';
import { fieldsOf, textOf } from './record.ts';
import type { IRequestError } from './requestError.ts';

/** What the API gateway says about a failure in the body of its response. */
export interface CorVaneRpcErrorInfo {
  detailErrorCode?: string;
  message?: string;
  developerMessage?: string;
}

/** Reads the body of an API gateway's error response. */
export function parseCorVaneRpcErrorInfo(body: unknown): CorVaneRpcErrorInfo {
  const { detailErrorCode, message, developerMessage } = fieldsOf(body);
  return {
    detailErrorCode: textOf(detailErrorCode),
    message: textOf(message),
    developerMessage: textOf(developerMessage),
  };
}

/** The code for an API gateway's error status, where it has one of its own. */
export function mapCorVaneGateWayHttpStatusToErrorCode(httpStatus: number): string | undefined {
  return codesByHttpStatus.get(httpStatus);
}

const codesByHttpStatus: ReadonlyMap<number, string> = new Map([
  [400, GlobalErrCode.REQUEST_PARAM_ERROR],
  [401, GlobalErrCode.REQUEST_NOT_AUTH],
  [404, GlobalErrCode.REQUEST_NOT_FOUND_ERROR],
  [429, GlobalErrCode.TOO_MANY_REQUESTS],
]);

/** The error record of an API gateway request that threw. */
export function handleCorVaneGateWayRequestException(
  apiPath: string,
  exception: unknown,
  traceId?: string,
): IRequestError {
  const response = exception instanceof HttpRequestError ? exception.response : undefined;
  if (!response) {
    return { ...lostRequestError(apiPath, exception, traceId), httpStatus: undefined };
  }
  return gatewayResponseError(apiPath, response, traceId);
}

/** The error record of a response that is no success, by its detail code or else by its status. */
export function gatewayResponseError(
  apiPath: string,
  response: { status: number; body: unknown },
  traceId?: string,
): IRequestError {
  const { detailErrorCode, message } = parseCorVaneRpcErrorInfo(response.body);
  const codeOfStatus = mapCorVaneGateWayHttpStatusToErrorCode(response.status);
  return {
    code: detailErrorCode
      ? `rpc:${detailErrorCode}`
      : (codeOfStatus ?? GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR),
    reason: describeResponse(apiPath, response),
    message,
    detailErrorCode,
    httpStatus: response.status,
    traceId,
  };
}
