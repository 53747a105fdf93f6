import { withoutQuery } from 'corvane-httpclient';
import type { CoreApiHttpClient } from 'corvane-incremental-sync';

export interface MonitoredRequest {
  method: string;
  /** Never with its query string, which may hold secrets. */
  pathname: string;
  /** 0 if no response arrived. */
  httpStatusCode: number;
}

/** Wraps a client to report how each request ends, unless it was cancelled. Results pass unchanged. */
export function createRequestMonitor(
  client: CoreApiHttpClient,
  observer: {
    onSuccess(request: MonitoredRequest): void;
    onError(request: MonitoredRequest & { code: string; message?: string }): void;
  },
): CoreApiHttpClient {
  return {
    async get(path, params, signal) {
      const response = await client.get(path, params, signal);
      const request = { method: 'GET', pathname: withoutQuery(path) };
      if (response.isOk()) {
        observer.onSuccess({ ...request, httpStatusCode: 200 });
      } else if (!signal?.aborted) {
        const { code, message, httpStatus = 0 } = response.value;
        observer.onError({ ...request, code, message, httpStatusCode: httpStatus });
      }
      return response;
    },
  };
}
