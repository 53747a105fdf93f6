import { type Err, err, GlobalErrCode } from 'corvane-err-utils';
import { type RequestKey, requestEndpoints } from 'corvane-interface';

/** The failure of a response that lacks what was requested. */
export function missingInResponse(key: RequestKey, field: string): Err {
  return err({
    code: GlobalErrCode.REQUEST_SERVER_UNKNOWN_ERROR,
    reason: `the response has no ${field}, request uri: ${requestEndpoints[key].path}`,
  });
}
