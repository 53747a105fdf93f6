import { setMaxListeners } from 'node:events';
import { err, GlobalErrCode } from 'corvane-err-utils';
import { type AccessTokenManager, requestWithTokenRefresh } from 'corvane-httpclient';
import type { CoreApiHttpClient } from 'corvane-incremental-sync';
import { getLogger } from '../../monitor/logger.ts';

const logger = getLogger('main.service.incrementalSync');

export interface SyncHttpClient extends CoreApiHttpClient {
  /** Resends the requests in flight. After a sleep they would otherwise hang until their timeout. */
  restartRequests(): void;
}

/** The core API as the cache uses it: with token refresh, and cancelled when the account ends. */
export function createSyncHttpClient({
  coreApiHttpClient,
  accessTokenManager,
  lifecycleSignal,
}: {
  coreApiHttpClient: CoreApiHttpClient;
  accessTokenManager: AccessTokenManager;
  lifecycleSignal: AbortSignal;
}): SyncHttpClient {
  let requests = createController();
  lifecycleSignal.addEventListener('abort', () => requests.abort(), { once: true });

  async function send(path: string, params: { data: string }, signal: AbortSignal) {
    const response = await coreApiHttpClient.get(path, params, signal);
    if (response.isOk()) return response;
    const { code, httpStatus, resultCode } = response.value;
    // The query string may hold anything, so only the path is logged.
    if (!signal.aborted)
      logger.warn(`GET ${path} failed. code: ${code}, status: ${httpStatus ?? 0}`);
    const isRefused = httpStatus === 401 || resultCode === 401;
    return isRefused ? err({ ...response.value, code: GlobalErrCode.REQUEST_NOT_AUTH }) : response;
  }

  return {
    async get(path, params) {
      while (!lifecycleSignal.aborted) {
        const { signal } = requests;
        const response = await requestWithTokenRefresh(accessTokenManager, () =>
          send(path, params, signal),
        );
        if (!signal.aborted) return response;
      }
      return err({ code: 'account_released', reason: 'the account was released meanwhile' });
    },
    restartRequests() {
      const previous = requests;
      requests = createController();
      previous.abort();
    },
  };
}

function createController(): AbortController {
  const controller = new AbortController();
  setMaxListeners(0, controller.signal);
  return controller;
}
