import {
  type BasicError,
  type EitherResult,
  type Err,
  err,
  GlobalErrCode,
} from 'corvane-err-utils';
import type { RequestKey } from 'corvane-interface';
import type { ZodMiniType } from 'zod/mini';

export function malformedResponse(key: RequestKey, cause?: unknown): Err {
  return err({
    code: GlobalErrCode.REQUEST_RESPONSE_MALFORMED,
    reason: `[${key}] the response is malformed`,
    cause,
  });
}

export function isMalformedResponse({ code }: BasicError): boolean {
  return code === GlobalErrCode.REQUEST_RESPONSE_MALFORMED;
}

/**
 * Turns a response that lacks what the SDK relies on into an Err. A valid response is passed on
 * untouched, including the fields that the schema does not name.
 */
export function checkResponse<Response>(
  key: RequestKey,
  result: EitherResult<Response>,
  schema: ZodMiniType,
): EitherResult<Response> {
  if (result.isErr()) return result;
  const checked = schema.safeParse(result.value);
  return checked.success ? result : malformedResponse(key, checked.error.issues);
}
