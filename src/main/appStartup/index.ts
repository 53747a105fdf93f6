import { join } from 'node:path';
import { BridgeModule } from 'desktop-bridge';
import { BridgeChannel } from '../../common/bridge/index.ts';
import { customConfiguration } from '../../common/customConfig/index.ts';
import { getAppStartupTimestamp } from '../beforeStartup/index.ts';
import type { DesktopHost } from '../host/index.ts';
import { createPlatformFragment } from '../jsapi/platformFragment.ts';
import { getLogger, startLogging } from '../monitor/logger.ts';
import { getPreferredAppLanguage } from '../preference/getPreferredAppLanguage.ts';
import { createPreferenceFile } from '../preference/preferenceFile.ts';
import {
  createProtocolRouter,
  registerCorvaneDesktopInnerProtocol,
  registerCorvaneDesktopProtocol,
  registerCorvaneDesktopResProtocol,
} from '../protocol/index.ts';
import { getUserRootDataPath } from '../service/userData/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { createSecureWindowFactory } from '../window/createSecureWindow.ts';
import { createCurrentWindowFragment } from '../window/currentWindowFragment.ts';
import { MainWindow, MainWindowPageType } from '../window/mainWindow.ts';

const logger = getLogger('main.index');

/** Creates every component of the main process, wires them, and shows the first page. */
export async function appStartup(options: {
  host: DesktopHost;
  devServerOrigin?: string | undefined;
}): Promise<void> {
  const { host, devServerOrigin } = options;
  const { scheme, supportedLangs, appNameLanguageKey, loginWindowSize } = customConfiguration;

  startLogging(host.app.paths.logs);
  const preferencePath = join(getUserRootDataPath(), 'preference.json');
  const preference = await createPreferenceFile(preferencePath).read();
  const language = getPreferredAppLanguage({
    supportedLanguage: supportedLangs,
    preferredSystemLanguages: host.app.preferredSystemLanguages,
    storedLanguage: preference?.language,
  });
  const t = createTranslation(language);

  const session = host.session();
  registerCorvaneDesktopResProtocol(session, {
    applicationPath: host.app.paths.app,
    devServerOrigin,
  });
  const registered = registerCorvaneDesktopInnerProtocol(session, scheme);
  if (registered.isErr()) logger.error(registered.value.reason);
  registerCorvaneDesktopProtocol(host.app, scheme);
  createProtocolRouter().setupProtocolRouter();

  const bridge = new BridgeModule(BridgeChannel);
  const currentWindow = createCurrentWindowFragment();
  bridge.registerFragment(createPlatformFragment());
  bridge.registerFragment(currentWindow.fragment);

  const mainWindow = new MainWindow({
    createWindow: createSecureWindowFactory(host, bridge),
    title: t(appNameLanguageKey),
    loginWindowSize,
    openLink: (url) => void host.openExternal(url),
  });
  await mainWindow.init();
  currentWindow.add(mainWindow.getHostWindow());

  host.app.onAllWindowsClosed(() => void host.app.quit());
  host.app.onQuit(() => {
    logger.info(`app on quit. time consume: ${performance.now() - getAppStartupTimestamp()}`);
  });

  await mainWindow.openWithType(MainWindowPageType.Login, {
    'app-view-params': JSON.stringify({ language, supportedLangs }),
  });
  await mainWindow.show();
}
