import type { BasicError } from 'corvane-err-utils';

/** The error record of a failed request. */
export interface IRequestError extends BasicError {
  /** The response's body, for a plain HTTP request. */
  responseData?: unknown;
  /** The URL without its query. */
  requestUrl?: string;
  requestMethod?: string;
}
