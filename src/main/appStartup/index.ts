import { arch, type } from 'node:os';
import { join } from 'node:path';
import { BridgeModule } from 'desktop-bridge';
import { BridgeChannel } from '../../common/bridge/index.ts';
import { customConfiguration } from '../../common/customConfig/index.ts';
import { promptAccountListReadError } from '../auth/accountListReadError.ts';
import type { ServiceClient } from '../auth/authContext.ts';
import { getAppStartupTimestamp } from '../beforeStartup/index.ts';
import type { DesktopHost } from '../host/index.ts';
import { createAppFragment } from '../jsapi/appFragment.ts';
import { createNotificationFragment } from '../jsapi/notificationFragment.ts';
import { createPlatformFragment } from '../jsapi/platformFragment.ts';
import { createShellFragment, openInBrowser } from '../jsapi/shellFragment.ts';
import { createSystemConfigFragment } from '../jsapi/systemConfigFragment.ts';
import { getLogger, startLogging } from '../monitor/logger.ts';
import { logUnhandledRejections } from '../monitor/logUnhandledRejections.ts';
import { createAppLanguage } from '../preference/appLanguage.ts';
import { createPreferenceFile } from '../preference/preferenceFile.ts';
import { createPreviewEmlController } from '../previewEml/index.ts';
import { openLocalStores } from '../service/storage/index.ts';
import { getUserRootDataPath, type UserDataLocationStore } from '../service/userData/index.ts';
import { currentPlatform } from '../utils/platform.ts';
import { buildDesktopUserAgent, getDesktopDeviceModel } from '../utils/system/index.ts';
import { getAppName } from '../utils/translation.ts';
import { createSecureWindowFactory } from '../window/createSecureWindow.ts';
import { createCurrentWindowFragment } from '../window/currentWindowFragment.ts';
import { MainWindow } from '../window/mainWindow.ts';
import { registerSchemes } from './registerSchemes.ts';
import { setUpAccounts } from './setUpAccounts.ts';
import { setUpAppMenu } from './setUpAppMenu.ts';
import { setUpDataDirectory } from './setUpDataDirectory.ts';
import { setUpHandOff } from './setUpHandOff.ts';

const logger = getLogger('main.index');

/** Creates every component of the main process, wires them, and shows the first page. */
export async function appStartup({
  host,
  userDataLocation,
  devServerOrigin,
}: {
  host: DesktopHost;
  userDataLocation: UserDataLocationStore;
  devServerOrigin?: string | undefined;
}): Promise<void> {
  startLogging(host.app.paths.logs);
  logUnhandledRejections();
  const userRootPath = getUserRootDataPath();
  const openingStores = openLocalStores(userRootPath);
  const appLanguage = await createAppLanguage(
    createPreferenceFile(join(userRootPath, 'preference.json')),
    host.app.preferredSystemLanguages,
  );
  const { t, getPageParams } = appLanguage;
  const title = getAppName(t);

  const resources = { applicationPath: host.app.paths.app, devServerOrigin };
  const router = registerSchemes(host, resources);
  const bridge = new BridgeModule(BridgeChannel);
  const currentWindow = createCurrentWindowFragment();
  const openLink = (url: string) => void openInBrowser(host, url);
  const createWindow = createSecureWindowFactory(host, bridge, currentWindow, openLink);
  const mainWindow = new MainWindow({
    createWindow,
    session: host.session(),
    title,
  });
  const appFragment = createAppFragment({ app: host.app, createWindow, openLink });
  // Before any wait since the schemes: later starts come as soon as the first listener is there.
  const { openFileHandler, appStatus } = setUpHandOff({
    app: host.app,
    bridge,
    appFragment,
    mainWindow,
  });
  await mainWindow.init();

  // Other windows are its companions: without it nobody could get back to the mail.
  mainWindow.getHostWindow().on('closed', () => void host.app.quit());
  host.app.onQuit(() => {
    logger.info(`app on quit. time consume: ${performance.now() - getAppStartupTimestamp()}`);
  });

  const opened = await openingStores;
  if (opened.isErr()) {
    const { code, reason } = opened.value;
    logger.error(`open account list failed. code: ${code}, reason: ${reason}`);
    const parent = mainWindow.getHostWindow();
    return promptAccountListReadError({ host, parent, userRootPath, code, t, title });
  }
  const stores = opened.value;

  const { previewEml, fragment: previewEmlFragment } = createPreviewEmlController({
    createWindow,
    getPageParams,
  });
  const { cacheCleanup, fragments: menuFragments } = setUpAppMenu({
    host,
    resources,
    createWindow,
    mainWindow,
    appLanguage,
  });
  for (const fragment of [
    appFragment,
    currentWindow.fragment,
    createNotificationFragment(host, router),
    createPlatformFragment(),
    createShellFragment(host),
    createSystemConfigFragment(stores.systemStorage),
    previewEmlFragment,
    ...menuFragments,
  ]) {
    bridge.registerFragment(fragment);
  }
  const clearUpAfterMove = setUpDataDirectory({
    host,
    bridge,
    mainWindow,
    location: userDataLocation,
    t,
  });
  const start = setUpAccounts({
    host,
    bridge,
    router,
    createWindow,
    getWindow: currentWindow.get,
    mainWindow,
    stores,
    client: describeClient(host),
    openFileHandler,
    appStatus,
    previewEml,
    cacheCleanup,
    getPageParams,
    title,
    t,
  });
  await start();
  await clearUpAfterMove();
}

/** How this client introduces itself to the mail service. */
function describeClient(host: DesktopHost): ServiceClient {
  const { clientIds, autoDiscoverUrls, package: product } = customConfiguration;
  const { version } = host.app;
  return {
    clientId: clientIds[currentPlatform] ?? '',
    userAgent: buildDesktopUserAgent({
      userAgent: `Mozilla/5.0 (${type()}; ${arch()}) ${product.productNameEn}/${version}`,
      deviceModel: getDesktopDeviceModel(),
    }),
    appVersion: version,
    autoDiscoverUrls,
    session: host.session(),
  };
}
