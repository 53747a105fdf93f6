import { createRequire } from 'node:module';
import { version as osVersion, release } from 'node:os';
import { customConfiguration } from '#common/customConfig/index.ts';
import { createMainPrimaryIdentitySync } from '../service/accountInstance/index.ts';
import { createCrashReporter } from '../service/crashDumps/createCrashReporter.ts';
import { PRIMARY_ACCOUNT_EMAIL_KEY } from '../service/storage/index.ts';
import { currentPlatform } from '../utils/platform.ts';
import { getActualOsArch } from '../utils/system/index.ts';
import type { Services } from './services.ts';

/** Tells telemetry who the primary user is, and starts crash capture once there is one. */
export function setUpPrimaryIdentity({
  host,
  events,
  accounts,
  stores,
  telemetry,
  listAccountInfos,
}: Services): void {
  const { version, paths } = host.app;
  const { trace, identityTracker } = telemetry;
  const { initCrashReporter } = createCrashReporter({
    platform: currentPlatform,
    userDataPath: paths.userData,
    version,
    appkey: customConfiguration.crashReportAppKey,
    capture: host.crashCapture,
    loadAddon: () => createRequire(import.meta.url)('@qor/norvo-crash-reporter'),
  });

  const sync = createMainPrimaryIdentitySync({
    listAccountInfos,
    getPreferredPrimary: () => stores.systemStorage.getSystemConfig(PRIMARY_ACCOUNT_EMAIL_KEY),
    async resolveUserContext(accountId) {
      const instance = await accounts.getInstance(accountId);
      if (!instance?.isOk()) return undefined;
      return { email: accountId, serviceVersion: instance.value.serverInfo.serviceVersion };
    },
    onChange({ email, serviceVersion, isFirst }) {
      trace?.updateUserId(email);
      identityTracker?.updateUserId(email);
      identityTracker?.setCustomDimension(
        'dim1',
        JSON.stringify(serviceVersion ? { serviceVersion } : {}),
      );
      if (!isFirst) return;
      identityTracker?.sendEvent('corvane-desktop-after-login', {
        c1: process.arch,
        c2: getActualOsArch(),
        c3: currentPlatform,
        c4: version,
        c5: release(),
        c6: osVersion(),
      });
      if (customConfiguration.isCrashReportEnabled) initCrashReporter(email);
    },
  });
  events.on('accountListChanged', () => void sync());
  events.on('accountStarted', async ({ accountId }) => {
    // The registry lists the account as ready once its start has settled.
    await accounts.getInstance(accountId);
    await sync();
  });
}
