import { ok } from 'corvane-err-utils';
import { customConfiguration } from '#common/customConfig/index.ts';
import { PRIMARY_ACCOUNT_EMAIL_KEY } from '../service/storage/index.ts';
import { createGetUpdaterUrl } from '../updater/createGetUpdaterUrl.ts';
import { createPrimaryUpgradeContextResolver } from '../updater/createPrimaryUpgradeContextResolver.ts';
import { getVersionsDirectory } from '../updater/installedVersions.ts';
import { UpdateFeedClient } from '../updater/UpdateFeedClient.ts';
import { UpdateInstaller } from '../updater/UpdateInstaller.ts';
import { UpdaterHelper, type UpdaterHelperOptions } from '../updater/UpdaterHelper.ts';
import { UpdateServiceModule } from '../updater/UpdateServiceModule.ts';
import { toTrackerEvent } from '../updater/updateReport.ts';
import { currentPlatform } from '../utils/platform.ts';
import { getAppName } from '../utils/translation.ts';
import { createSingleWindow, dialogWindowOptions } from '../window/createSingleWindow.ts';
import type { Services } from './services.ts';

const firstCheckDelayMs = 60_000;
const checkIntervalMs = 4 * 60 * 60 * 1000;

/** Creates the updater, unless the edition has no update source. */
export function createUpdater(services: Omit<Services, 'updater'>): UpdaterHelper | undefined {
  const getUpdaterUrl = createUpdateSource(services);
  const { publicKey } = customConfiguration.update ?? {};
  if (!getUpdaterUrl || !publicKey) return undefined;
  const { host, bridge, events, telemetry, createWindow, getPageParams, t } = services;
  const { version: appVersion, paths } = host.app;
  const directory = getVersionsDirectory(
    customConfiguration.appId,
    paths.home,
    process.env.XDG_DATA_HOME,
  );
  const feed = new UpdateFeedClient(
    host.app,
    new UpdateInstaller(directory, appVersion),
    publicKey,
  );
  const service = new UpdateServiceModule(feed, appVersion);
  service.init();

  const updater = new UpdaterHelper({
    service,
    appVersion,
    getUpdaterUrl,
    trace: telemetry.trace,
    report: (report) =>
      telemetry.updateTracker?.sendEvent(
        ...toTrackerEvent(report, { appVersion, platform: currentPlatform }),
      ),
    window: createSingleWindow({
      createWindow,
      getPageParams,
      page: 'updaterWindow',
      getOptions: () => ({
        ...dialogWindowOptions,
        width: 400,
        height: 150,
        title: t('desktop.updater.title', { name: getAppName(t) }),
      }),
    }),
    showErrorBox: (title, message) =>
      void host.dialogs.showMessageBox({
        type: 'error',
        title,
        message,
        buttons: [t('misctext.ok')],
      }),
    confirmQuit: services.quitGuard.confirmQuit,
  });
  bridge.registerFragment(updater.fragment);
  events.once('started', () => {
    setTimeout(() => void updater.updateInBackground('startup'), firstCheckDelayMs).unref();
    setInterval(() => void updater.updateInBackground('interval'), checkIntervalMs).unref();
  });
  return updater;
}

function createUpdateSource({
  accounts,
  stores,
  client: { clientId, appVersion, userAgent },
}: Omit<Services, 'updater'>): UpdaterHelperOptions['getUpdaterUrl'] | undefined {
  const { updateServerUrl, updateConfigDownloadUrl } = customConfiguration.update ?? {};
  if (!updateServerUrl)
    return updateConfigDownloadUrl ? async () => ok(updateConfigDownloadUrl) : undefined;

  const resolvePrimary = createPrimaryUpgradeContextResolver({
    async getReadyCustomConfig(email) {
      const instance = await accounts.getInstance(email);
      return instance?.isOk() ? instance.value : undefined;
    },
    getPersistedPrimaryEmail: () => stores.systemStorage.getSystemConfig(PRIMARY_ACCOUNT_EMAIL_KEY),
    listAccountEmails: async () => accounts.listAccountInfos().map(({ accountId }) => accountId),
  });
  return async () => {
    // An organisation with an upgrade server of its own decides when its users update.
    const primary = await resolvePrimary();
    const source = primary?.upgradeServer
      ? { coreApiUrl: primary.upgradeServer, email: primary.email }
      : { coreApiUrl: updateServerUrl };
    return createGetUpdaterUrl({ ...source, clientId, appVersion, userAgent })();
  };
}
