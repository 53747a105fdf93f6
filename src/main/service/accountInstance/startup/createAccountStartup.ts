import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { AccessTokenManager } from 'corvane-httpclient';
import { getServerEntryPointAndConfig, type ServerEntryPointAndConfig } from 'corvane-login-sdk';
import type { RuntimeStartupData } from '#common/bridge/globalData.ts';
import { getLogger } from '../../../monitor/logger.ts';
import { requestErrorToString } from '../../../monitor/requestErrorToString.ts';
import {
  createRuntimeBootstrapSnapshotStore,
  createRuntimeBootstrapSnapshotV1,
  type RuntimeBootstrapSnapshot,
  type UserStorage,
} from '../../storage/index.ts';
import { type AccountInstanceParameters, disposedError } from '../accountInstance.ts';
import { getAutoDiscoverUrls } from '../getAutoDiscoverUrls.ts';
import type { StartupDataChange } from './followSavedSettings.ts';
import { requestStartupInfo } from './requestStartupInfo.ts';

const logger = getLogger('main.service.accountInstance');

/** Where an account's service is; the URL that told so is known only when it was queried. */
export type AccountEntryPoint = Omit<ServerEntryPointAndConfig, 'succeededAutoDiscoverUrl'> &
  Partial<Pick<ServerEntryPointAndConfig, 'succeededAutoDiscoverUrl'>>;

/** The requests with which an account starts and prepares its next start. */
export interface AccountStartup {
  /** The stored snapshot of an account that may start before its service responds. */
  loadSnapshot(): Promise<RuntimeBootstrapSnapshot | undefined>;
  /** Queries autodiscover where the service is; the URL that responded last comes first. */
  resolveFreshEntryPoint(): Promise<EitherResult<AccountEntryPoint>>;
  requestStartupData(
    apiHost: string,
    accessTokenManager: AccessTokenManager,
  ): Promise<EitherResult<RuntimeStartupData>>;
  /** Keeps what the service has said for a start without it. */
  saveSnapshot(
    entryPoint: AccountEntryPoint,
    startupInfo: RuntimeStartupData,
  ): Promise<EitherResult<undefined>>;
  /** Changes the start-up data of the stored snapshot, if there is one. */
  changeSnapshot(change: StartupDataChange): Promise<void>;
}

export function createAccountStartup({
  parameters,
  userStorage,
  userAgent,
  lifecycleSignal,
}: {
  parameters: AccountInstanceParameters;
  userStorage: UserStorage;
  userAgent: string;
  lifecycleSignal: AbortSignal;
}): AccountStartup {
  const snapshots = createRuntimeBootstrapSnapshotStore(userStorage);
  // A cancelled sign-in must not keep the next one waiting for its requests.
  const signal =
    parameters.mode === 'newLogin' && parameters.signal
      ? AbortSignal.any([lifecycleSignal, parameters.signal])
      : lifecycleSignal;
  let lastChange = Promise.resolve();

  async function applyChange(change: StartupDataChange) {
    const stored = await snapshots.load();
    if (stored.isErr() || !stored.value || lifecycleSignal.aborted) return;
    const bootstrapConfig = change(stored.value.bootstrapConfig);
    const saved = await snapshots.replace({ ...stored.value, bootstrapConfig });
    if (saved.isErr()) logFailure('change snapshot', saved.value);
  }

  return {
    changeSnapshot(change) {
      lastChange = lastChange.then(() => applyChange(change));
      return lastChange;
    },

    async loadSnapshot() {
      if (parameters.mode === 'newLogin' || !parameters.enableDesktopOfflineMode) return undefined;
      const stored = await snapshots.load();
      if (stored.isOk()) return stored.value;
      logFailure('load snapshot', stored.value);
      return undefined;
    },

    async resolveFreshEntryPoint() {
      const { email, clientId, lang, configuredAutoDiscoverUrls } = parameters;
      const found = await getServerEntryPointAndConfig({
        urls: await getAutoDiscoverUrls(userStorage, configuredAutoDiscoverUrls),
        email,
        clientId,
        lang,
        userAgent,
      });
      if (found.isOk()) return found;
      return err({
        code: GlobalErrCode.LOGIN_INIT_GET_SERVER_ENTRY_POINT_FAILED,
        reason: 'getEntryPoint failed',
        cause: found.value,
      });
    },

    async requestStartupData(apiHost, accessTokenManager) {
      const lang = await parameters.request.getAcceptLanguage();
      return requestStartupInfo({
        apiHost,
        accessTokenManager,
        lang,
        userAgent,
        signal,
      });
    },

    async saveSnapshot({ succeededAutoDiscoverUrl, ...entryPoint }, startupInfo) {
      if (lifecycleSignal.aborted) return err(disposedError);
      const saved = await snapshots.replace(
        createRuntimeBootstrapSnapshotV1({ ...entryPoint, startupInfo }),
      );
      if (lifecycleSignal.aborted) return err(disposedError);
      if (saved.isErr()) {
        logFailure('save snapshot', saved.value);
        return saved;
      }
      if (succeededAutoDiscoverUrl) {
        const kept = await userStorage.setAutoDiscoverUrl(succeededAutoDiscoverUrl);
        if (kept.isErr()) logFailure('persist AutoDiscover URL', kept.value);
      }
      return ok();
    },
  };
}

function logFailure(what: string, error: BasicError): void {
  logger.error(`${what} failed: ${requestErrorToString(error)}`);
}
