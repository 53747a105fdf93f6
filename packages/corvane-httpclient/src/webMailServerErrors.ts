import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { HttpRequestError } from './httpRequestError.ts';
import { describeResponse, logText } from './logText.ts';
import { lostRequestError } from './lostRequestError.ts';
import { fieldsOf, textOf, type UnknownRecord } from './record.ts';
import type { IRequestError } from './requestError.ts';

/** The status that stands in the body of every response of the web-mail server. */
const WebMailServerStatus = {
  OK: 0,
  NOTAUTH: 1,
  PARAM_ERROR: 2,
  SERVER_ERROR: 3,
  TOKEN_ERROR: 6,
  LOGOUT: 7,
} as const;

const codesByStatus: ReadonlyMap<number, string> = new Map([
  [WebMailServerStatus.NOTAUTH, GlobalErrCode.REQUEST_NOT_AUTH],
  [WebMailServerStatus.TOKEN_ERROR, GlobalErrCode.REQUEST_NOT_AUTH],
  [WebMailServerStatus.LOGOUT, GlobalErrCode.REQUEST_NOT_AUTH],
  [WebMailServerStatus.PARAM_ERROR, GlobalErrCode.REQUEST_PARAM_ERROR],
  [WebMailServerStatus.SERVER_ERROR, GlobalErrCode.REQUEST_BIZ_ERROR],
]);

/** Reads the web-mail server's response: the whole body, or what its status says went wrong. */
export function handleWebMailServerRpcResult(
  apiPath: string,
  reply: { status: number; body: unknown },
  traceId?: string,
): EitherResult<UnknownRecord, IRequestError> {
  const body = fieldsOf(reply.body);
  // A number can come as text.
  const status = Number.parseInt(`${body.status}`, 10);
  if (status === WebMailServerStatus.OK) return ok(body);

  const errorCode = textOf(body.errorCode) ?? '';
  const message = textOf(body.msg) ?? textOf(body.errorMessage);
  const fail = (code: string, complaint: string) =>
    err({
      code,
      reason: logText(
        `${complaint}, msg is: ${message ?? ''}, http response status: ${reply.status}, request uri: ${apiPath}`,
      ),
      message: code === GlobalErrCode.REQUEST_NOT_AUTH ? undefined : message,
      httpStatus: reply.status,
      traceId,
    });

  const code = codesByStatus.get(status);
  if (!code && (errorCode || body.errorMessage)) {
    return fail(
      errorCode || GlobalErrCode.REQUEST_BIZ_ERROR,
      `response error code is : ${errorCode}`,
    );
  }
  return fail(
    code ?? GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
    `response data status is : ${body.status ?? ''}`,
  );
}

/** The error record of a web-mail server request that threw. */
export function handleWebMailServerRequestException(
  apiPath: string,
  exception: unknown,
  traceId?: string,
): IRequestError {
  const reply = exception instanceof HttpRequestError ? exception.response : undefined;
  if (!reply) return lostRequestError(apiPath, exception, traceId);
  return {
    code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
    reason: describeResponse(apiPath, reply),
    message: textOf(fieldsOf(reply.body).msg),
    httpStatus: reply.status,
    traceId,
  };
}
