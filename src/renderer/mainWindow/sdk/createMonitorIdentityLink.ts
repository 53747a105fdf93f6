import { callBridge } from '#common/bridge/callBridge.ts';
import {
  createAccountServiceVersionContext,
  pageTracker,
  traceMonitor,
} from '#web/service/tracking/index.ts';
import { norvo } from '../../norvo.ts';
import type { AccountSdkController, AccountSdkInstance } from './createAccountSdkController.ts';

/** Returns the function that binds the telemetry identity to an account, or to none. */
export function createMonitorIdentityLink({
  requireInstance,
  getRunningSdk,
}: Pick<AccountSdkController, 'requireInstance' | 'getRunningSdk'>) {
  const serviceVersions = createAccountServiceVersionContext();
  let generation = 0;
  let boundSdk: AccountSdkInstance['sdk'] | undefined;
  let releaseRegistration: (() => void) | undefined;

  return async function bindMonitorIdentity(accountId: string | undefined): Promise<void> {
    // The account list changes more often than the account that counts.
    if (accountId && boundSdk && boundSdk === getRunningSdk(accountId)) return;
    boundSdk = undefined;
    const ownGeneration = ++generation;
    serviceVersions.setCurrentAccount(undefined);
    releaseRegistration?.();
    releaseRegistration = undefined;
    if (!accountId) return;

    const instance = await requireInstance(accountId);
    if (instance.isErr() || ownGeneration !== generation) return;
    const serverInfo = await callBridge(norvo.globalData.getServerInfo(accountId));
    if (ownGeneration !== generation) return;

    const { sdk, startupData } = instance.value;
    const { email, domain } = startupData.userProfile;
    const uid = typeof email === 'string' ? email : accountId;
    traceMonitor.setConfig({ uid });
    pageTracker.setCustomDimension('dim5', typeof domain === 'string' ? domain : undefined);
    releaseRegistration = serviceVersions.registerAccount({
      accountId,
      site: serverInfo.isOk() ? serverInfo.value.site : '',
      source: sdk.globalConfigSDK.getSystemEnvRM(),
    });
    serviceVersions.setCurrentAccount(accountId);
    boundSdk = sdk;
    // Last, because the tracker sends its first page view as soon as it knows the user.
    pageTracker.updateUserId(uid);
  };
}
