import type { RequestClient } from 'corvane-request-routes';
import { getLogger } from '../../monitor/logger.ts';
import { requestErrorToString } from '../../monitor/requestErrorToString.ts';

const logger = getLogger('main.service.requestClient');

/** One request as the service trace reports it. */
export interface ApiTraceRecord {
  /** "requestClient/" and the request key. */
  api: string;
  errCode?: string;
  msg?: string;
  /** Milliseconds. */
  time: number;
  success: boolean;
  url: string;
  requestType: 'ipc';
  method: 'ipc';
}

/** The same request client, with a line in the log for each request, and a report of it. */
export function observeRequestClient(
  client: RequestClient,
  logApi?: (record: ApiTraceRecord) => void,
): RequestClient {
  return {
    async request(key, parameters) {
      const start = performance.now();
      const result = await client.request(key, parameters);
      const time = performance.now() - start;
      const error = result.isErr() ? result.value : undefined;
      if (error) {
        const text = requestErrorToString(error);
        logger.error(`request [${key}] failed, time: ${time}, error: ${text}`);
      } else {
        logger.info(`request [${key}] success, time: ${time}`);
      }
      logApi?.({
        api: `requestClient/${key}`,
        errCode: error?.code,
        msg: error?.reason,
        time,
        success: !error,
        url: '',
        requestType: 'ipc',
        method: 'ipc',
      });
      return result;
    },
  };
}
