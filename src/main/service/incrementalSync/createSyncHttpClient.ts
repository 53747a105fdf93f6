import { setMaxListeners } from 'node:events';
import { err, GlobalErrCode } from 'corvane-err-utils';
import { type AccessTokenManager, requestWithTokenRefresh } from 'corvane-httpclient';
import type { CoreApiHttpClient } from 'corvane-incremental-sync';
import { readAgainIfLost } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';
import { createRequestMonitor } from './createRequestMonitor.ts';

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

  const failingPaths = new Set<string>();
  const monitoredClient = createRequestMonitor(coreApiHttpClient, {
    // Successes are too many to log, except for the one that ends an outage.
    onSuccess({ method, pathname }) {
      if (failingPaths.delete(pathname)) logger.info(`${method} ${pathname} succeeded again`);
    },
    onError({ method, pathname, code, httpStatusCode }) {
      failingPaths.add(pathname);
      logger.warn(`${method} ${pathname} failed. code: ${code}, status: ${httpStatusCode}`);
    },
  });

  async function send(path: string, params: { data: string }, signal: AbortSignal) {
    const response = await monitoredClient.get(path, params, signal);
    if (response.isOk()) return response;
    const { httpStatus, resultCode } = response.value;
    const isRefused = httpStatus === 401 || resultCode === 401;
    return isRefused ? err({ ...response.value, code: GlobalErrCode.REQUEST_NOT_AUTH }) : response;
  }

  return {
    async get(path, params) {
      while (!lifecycleSignal.aborted) {
        const { signal } = requests;
        const response = await requestWithTokenRefresh(accessTokenManager, () =>
          readAgainIfLost(() => send(path, params, signal)),
        );
        if (!signal.aborted) return response;
      }
      // Also when its sign-in has expired: pages must not take what they were loading for gone.
      const code = GlobalErrCode.AUTH_TOKEN_MANAGER_DESTROYED;
      return err({ code, reason: 'the account was released meanwhile' });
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
