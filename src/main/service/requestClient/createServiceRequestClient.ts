import { type BasicError, err, GlobalErrCode } from 'corvane-err-utils';
import { requestWithTokenRefresh, type TokenRefreshStep } from 'corvane-httpclient';
import { getRequestEffect, getWriteTargets, type RequestKey } from 'corvane-interface';
import { isGraySwitchOn, type RequestClient } from 'corvane-request-routes';
import {
  getRequestRoutes,
  type RequestRoutes,
  type RequestRoutesDependencies,
  type RoutesConfig,
} from 'corvane-request-routes/node';
import { createSingletonCachePromiseFn, readAgainIfLost, writeAgainIfOverrun } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';
import { createResender } from './createResender.ts';
import { createWriteQueue, type Turn } from './createWriteQueue.ts';
import { resolveFileFromEnvironmentRelatedFileType } from './resolveFile.ts';

const logger = getLogger('main.service.requestClient');

export type ServiceRequestClientDependencies = Omit<
  RequestRoutesDependencies,
  'getRoutesConfig' | 'openFile'
>;

export interface ServiceRequestClient extends RequestClient {
  /** Call after a sleep: the reads in flight would otherwise hang until their timeout. */
  resendRequests(): void;
  /** Waits briefly for the writes that are under way. */
  dispose(): Promise<void>;
}

/** Sends every request to the service, refreshing a refused token once. It reads no local data. */
export function createServiceRequestClient(
  dependencies: ServiceRequestClientDependencies,
): ServiceRequestClient {
  const resender = createResender();
  const writes = createWriteQueue();
  const routes = getRequestRoutes({
    ...dependencies,
    getRoutesConfig,
    openFile: resolveFileFromEnvironmentRelatedFileType,
  });

  const send: RequestClient['request'] = (key, parameters) => {
    const effect = getRequestEffect(key, parameters);
    const targets = effect === 'read' ? [] : getWriteTargets(key, parameters);
    async function sendOnce() {
      const response = await routes[key](parameters);
      if (response.isOk()) writes.endOutage();
      return response;
    }
    // Not what has targets: during the sleep, another device may have changed the same thing.
    const isSentAfterSleep = effect !== 'write' && targets.length === 0;
    const attempt = isSentAfterSleep ? () => resender.send(sendOnce) : sendOnce;
    const sendWithToken = (sendAsNeeded: () => ReturnType<typeof attempt>) =>
      requestWithTokenRefresh(dependencies.accessTokenManager, sendAsNeeded, (step, error) =>
        logger.error(describeStep[step](key, error)),
      );
    // An account that ends doesn't wait for reads.
    if (effect === 'read') return sendWithToken(() => readAgainIfLost(attempt));
    const write = () => writeAgainIfOverrun(attempt);
    const sendInTurn: Record<typeof effect, (turn: Turn) => ReturnType<typeof attempt>> = {
      repeatableWrite: (turn) => writes.resendIfLost(write, { turn, isRemoval: false }),
      removal: (turn) => writes.resendIfLost(write, { turn, isRemoval: true }),
      counted: attempt,
      write,
    };
    return writes.enqueue(targets, (turn) => sendWithToken(() => sendInTurn[effect](turn)));
  };

  const cachedRoutes: Partial<RequestRoutes> = {
    // Once loaded, it needs no access token, which can't be renewed offline.
    GrayConfig: createSingletonCachePromiseFn(() => send('GrayConfig', { client: 'web' })),
  };

  const request: RequestClient['request'] = async (key, parameters) => {
    if (!Object.hasOwn(routes, key)) {
      return err({
        code: GlobalErrCode.REQUEST_PARAM_ERROR,
        reason: `unknown request key: ${key}`,
      });
    }
    return cachedRoutes[key]?.(parameters) ?? send(key, parameters);
  };

  /** Falls back to the older interfaces, which every server has. */
  async function getRoutesConfig(): Promise<RoutesConfig> {
    const gray = await request('GrayConfig', { client: 'web' });
    const isOn = (key: string) => gray.isOk() && isGraySwitchOn(gray.value, key);
    return {
      enableMailGroupInfoOpenApi: isOn('gray_enable_mail_group_info_open_api'),
      enableMailDeliveryStatusOpenApi: isOn('gray_enable_mail_delivery_status_open_api'),
      enableBigAttachItemQuery: isOn('gray_enable_big_attach_item_query'),
    };
  }

  return { request, resendRequests: resender.resend, dispose: writes.dispose };
}

const describeStep: Record<TokenRefreshStep, (key: RequestKey, error: BasicError) => string> = {
  tokenRefused: (key) => `request ${key} failed, try to refresh access token`,
  refreshFailed: (_key, { code, reason }) =>
    `refresh access token failed. errorCode: ${code}, reason: ${reason}`,
  repeatFailed: (key, { code, reason }) =>
    `retry request ${key} failed, errorCode: ${code}, reason: ${reason}`,
};
