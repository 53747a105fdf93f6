import type { HttpResponse } from './httpResponse.ts';

/** How an HTTP request failed; "status" says that a response with an error status arrived. */
export type HttpFailureKind = 'network' | 'timeout' | 'cancelled' | 'status';

/** What `sendHttpRequest` throws. */
export class HttpRequestError extends Error {
  override readonly name = 'HttpRequestError';
  readonly kind: HttpFailureKind;
  /** The system's code, such as "ECONNREFUSED", or one of the HTTP client's own. */
  readonly code: string;
  /** Known as soon as the response's head has arrived, even if its body never did. */
  readonly httpStatus?: number;
  /** The whole response, for the kind "status". */
  readonly response?: HttpResponse;

  constructor(
    kind: HttpFailureKind,
    message: string,
    details: { code: string; httpStatus?: number; response?: HttpResponse },
  ) {
    super(message);
    this.kind = kind;
    this.code = details.code;
    this.httpStatus = details.httpStatus;
    this.response = details.response;
  }
}
