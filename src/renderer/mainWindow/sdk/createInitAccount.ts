/*
 * Brings up one account: it fetches the endpoint and the start-up data, prepares the request
 * client and the backup storages, then creates the SDK and seeds it. A failed fetch ends the start
 * before there is an SDK to clean up. Afterwards `refreshStartupData` and `dispose` share a flag,
 * so that late data doesn't reach a disposed SDK.
 */
import type { CoreSdkInstance, FormBackup } from 'corvane-core-sdk';
import { type EitherResult, ok } from 'corvane-err-utils';
import type { AccountUiFeatures, RuntimeStartupData } from '#common/bridge/globalData.ts';
import type { AccountEndpoint, CoreSDK } from '#web/hooks/host/index.ts';
import { encryptAttachment } from '../../requestClient/index.ts';
import { createIndexedDbBackupStorage } from '../drafts/createIndexedDbBackupStorage.ts';
import { rememberMainEmail } from '../drafts/mainEmails.ts';
import { openDraftStorage, openEventStorage } from '../drafts/openBackupStorages.ts';
import { protectForms } from '../drafts/protectBackups.ts';
import { createCoreSDKs } from './createCoreSDKs.ts';

export interface AccountStartupDeps {
  getAccountEndpoint(accountId: string): Promise<EitherResult<AccountEndpoint>>;
  getRuntimeStartupData(
    accountId: string,
  ): Promise<EitherResult<{ startupData: RuntimeStartupData; uiFeatures: AccountUiFeatures }>>;
  createRequestClient(accountId: string): CoreSDK['requestClient'];
  createAccessTokenManager(accountId: string): CoreSDK['accessTokenManager'];
}

export interface InitializedAccount
  extends Pick<CoreSDK, 'requestClient' | 'accessTokenManager' | 'accountEndpoint' | 'uiFeatures'> {
  sdkInstance: CoreSdkInstance;
  /** What the SDK was seeded with. */
  startupData: RuntimeStartupData;
  /** Merges newer start-up data into the SDK. Resolves to undefined once the account is disposed. */
  refreshStartupData(): Promise<EitherResult<RuntimeStartupData | undefined>>;
  dispose(): void;
}

/** Returns the function that creates an account's SDK and seeds it once. */
export function createInitAccount(deps: AccountStartupDeps) {
  return async function initAccount(accountId: string): Promise<EitherResult<InitializedAccount>> {
    // Neither request needs the other's answer, so they run side by side. If both fail, the
    // endpoint's error is the one returned.
    const [endpoint, startup] = await Promise.all([
      deps.getAccountEndpoint(accountId),
      deps.getRuntimeStartupData(accountId),
    ]);
    if (endpoint.isErr()) return endpoint;
    if (startup.isErr()) return startup;

    // Read once: a later refresh updates the SDK's data but neither the request client nor the
    // choice of storages made here.
    const { canEncryptMail } = startup.value.uiFeatures;
    // When encryption is off, spreading `false` adds nothing and the key is absent. A spread
    // copies own properties only, so the created client has to carry its methods itself and not on
    // a prototype.
    const requestClient: CoreSDK['requestClient'] = {
      ...deps.createRequestClient(accountId),
      ...(canEncryptMail && {
        encryptMailAttachmentBeforeUpload: () => encryptAttachment(accountId),
      }),
    };
    const accessTokenManager = deps.createAccessTokenManager(accountId);
    const { sdkInstance } = createCoreSDKs({
      apiOrigin: endpoint.value.apiOrigin,
      accessTokenManager,
      requestClient,
      getDraftStorage(email) {
        rememberMainEmail(accountId, email);
        return openDraftStorage(accountId, email);
      },
      getEventBackupStorage: (email) => openEventStorage(accountId, email, canEncryptMail),
      getFormBackupStorage(email) {
        // Form backups are wrapped here, whereas event backups get the same flag as an argument.
        const storage = createIndexedDbBackupStorage<FormBackup>('forms', email);
        return canEncryptMail ? protectForms(accountId, storage) : storage;
      },
    });
    const { cleanup, applyFreshGlobalData } = sdkInstance.init(
      { globalData: startup.value.startupData },
      { subscribeSignatureRefresh: true },
    );
    let isDisposed = false;

    return ok({
      ...startup.value,
      sdkInstance,
      requestClient,
      accessTokenManager,
      accountEndpoint: endpoint.value,
      async refreshStartupData() {
        const fresh = await deps.getRuntimeStartupData(accountId);
        if (fresh.isErr()) return fresh;
        // Checked after the await, because the account may be disposed while the data is on its
        // way. A failed fetch is returned before this check, so it stays an err even after
        // disposal.
        if (isDisposed) return ok(undefined);
        applyFreshGlobalData(fresh.value.startupData);
        return ok(fresh.value.startupData);
      },
      dispose() {
        isDisposed = true;
        cleanup();
      },
    });
  };
}
