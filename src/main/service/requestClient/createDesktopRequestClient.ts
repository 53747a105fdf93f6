import { type BasicError, err, GlobalErrCode } from 'corvane-err-utils';
import { requestWithTokenRefresh, type TokenRefreshStep } from 'corvane-httpclient';
import type { RequestKey } from 'corvane-interface';
import type { RequestClient } from 'corvane-request-routes';
import {
  getRequestRoutes,
  type RequestRoutes,
  type RequestRoutesDependencies,
  type RoutesConfig,
} from 'corvane-request-routes/node';
import { createSingletonCachePromiseFn } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';
import { createFolderRoutes, type FolderEditSteps } from './folderRoutes.ts';
import { createRefreshRoutes, type MailFolderNotification } from './mailFolderNotification.ts';
import { createMailSendingRoutes, type SendingHooks } from './mailSendingRoutes.ts';
import {
  createNavigationShortcutRoutes,
  type NavigationShortcutSource,
} from './navigationShortcuts.ts';
import { resolveFileFromEnvironmentRelatedFileType } from './resolveFile.ts';

const logger = getLogger('main.service.requestClient');

export interface DesktopRequestClientDependencies
  extends Omit<RequestRoutesDependencies, 'getRoutesConfig' | 'openFile'>,
    SendingHooks {
  /** Everything takes the older interface when absent. */
  getRoutesConfig?: () => Promise<RoutesConfig>;
  /** Repeats each change of the folders in the local database. */
  storage?: FolderEditSteps;
  /** Where the favourites are kept; without it the service handles them. */
  navigationShortcuts?: NavigationShortcutSource;
  /** Called with the folders that have received new mail. */
  onMailFolderNotification?: (notification: MailFolderNotification) => void;
}

/** Makes the request client of one account, through which all its features reach the service. */
export function createDesktopRequestClient(
  dependencies: DesktopRequestClientDependencies,
): RequestClient {
  const { accessTokenManager, storage, navigationShortcuts, onMailFolderNotification } =
    dependencies;
  const routes = getRequestRoutes({
    ...dependencies,
    getRoutesConfig: dependencies.getRoutesConfig ?? (async () => olderInterfaces),
    openFile: resolveFileFromEnvironmentRelatedFileType,
  });

  const requestFromService: RequestClient['request'] = (key, parameters) =>
    requestWithTokenRefresh(
      accessTokenManager,
      () => routes[key](parameters),
      (step, error) => logger.error(describeStep[step](key, error)),
    );

  const desktopRoutes: Partial<RequestRoutes> = {
    GrayConfig: createSingletonCachePromiseFn(() =>
      requestFromService('GrayConfig', { client: 'web' }),
    ),
    ...createMailSendingRoutes(requestFromService, dependencies),
    ...(storage && createFolderRoutes(requestFromService, storage)),
    ...(navigationShortcuts &&
      createNavigationShortcutRoutes(requestFromService, navigationShortcuts)),
    ...(onMailFolderNotification &&
      createRefreshRoutes(requestFromService, onMailFolderNotification)),
  };

  return {
    async request(key, parameters) {
      if (!Object.hasOwn(routes, key)) {
        return err({
          code: GlobalErrCode.REQUEST_PARAM_ERROR,
          reason: `unknown request key: ${key}`,
        });
      }
      const route = desktopRoutes[key];
      return route ? route(parameters) : requestFromService(key, parameters);
    },
  };
}

const olderInterfaces: RoutesConfig = {
  enableMailGroupInfoOpenApi: false,
  enableMailDeliveryStatusOpenApi: false,
  enableBigAttachItemQuery: false,
};

const describeStep: Record<TokenRefreshStep, (key: RequestKey, error: BasicError) => string> = {
  tokenRefused: (key) => `request ${key} failed, try to refresh access token`,
  refreshFailed: (_key, { code, reason }) =>
    `refresh access token failed. errorCode: ${code}, reason: ${reason}`,
  repeatFailed: (key, { code, reason }) =>
    `retry request ${key} failed, errorCode: ${code}, reason: ${reason}`,
};
