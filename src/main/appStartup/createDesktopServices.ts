/*
 * Wires the objects that the main process shares and returns them as one record. Links, windows,
 * downloads and quitting depend on each other in a circle, so some callbacks name `handOff` and
 * `quitGuard` before those constants are set. This works as long as such a callback first runs
 * after its constant's line. The main window starts opening only when the fragments are registered
 * and the hand-off is set up, and its opening isn't awaited.
 */
import { EventEmitter } from 'node:events';
import { arch, type } from 'node:os';
import { join } from 'node:path';
import { BridgeModule } from 'desktop-bridge';
import { BridgeChannel } from '#common/bridge/index.ts';
import { customConfiguration } from '#common/customConfig/index.ts';
import type { ServiceClient } from '../auth/authContext.ts';
import type { DesktopHost } from '../host/index.ts';
import { createAppFragment } from '../jsapi/appFragment.ts';
import { openInBrowser } from '../jsapi/shellFragment.ts';
import type { Telemetry } from '../monitor/telemetry.ts';
import { createAppLanguage } from '../preference/appLanguage.ts';
import { createPreferenceFile } from '../preference/preferenceFile.ts';
import { createPreviewEmlController } from '../previewEml/index.ts';
import { createAccountCookies } from '../service/cookies/index.ts';
import { createSaveAs } from '../service/downloadFile/createSaveAs.ts';
import { createUnfinishedDownloads } from '../service/downloadFile/createUnfinishedDownloads.ts';
import { getUserRootDataPath, type UserDataLocationStore } from '../service/userData/index.ts';
import { currentPlatform } from '../utils/platform.ts';
import { buildDesktopUserAgent, getDesktopDeviceModel } from '../utils/system/index.ts';
import { getAppName } from '../utils/translation.ts';
import { createQuitGuard } from '../window/createQuitGuard.ts';
import { createSecureWindowFactory } from '../window/createSecureWindow.ts';
import { createCurrentWindowFragment } from '../window/currentWindowFragment.ts';
import { MainWindow } from '../window/mainWindow.ts';
import { openMainWindow } from '../window/openMainWindow.ts';
import { promptReload } from '../window/recoverFromCrashes.ts';
import { outsideFiles } from './outsideFiles.ts';
import { registerSchemes } from './registerSchemes.ts';
import type { ApplicationEvents, DesktopServices } from './services.ts';
import { setUpHandOff } from './setUpHandOff.ts';

/**
 * `telemetry` and `userDataLocation` only pass through to the result, while `devServerOrigin` goes
 * into the resources given to the schemes.
 */
export interface StartupOptions {
  host: DesktopHost;
  userDataLocation: UserDataLocationStore;
  devServerOrigin?: string | undefined;
  telemetry: Telemetry;
}

/**
 * Creates the language, the schemes, the bridge and the hidden main window, which opens as soon as
 * the browser is up: databases and accounts can start meanwhile.
 */
export async function createDesktopServices({
  host,
  userDataLocation,
  devServerOrigin,
  telemetry,
}: StartupOptions): Promise<DesktopServices> {
  const userRootPath = getUserRootDataPath();
  // The only await in this function. Everything below runs in one turn up to the return, so no
  // outside event can reach a callback before the constants it uses are set.
  const appLanguage = await createAppLanguage(
    createPreferenceFile(join(userRootPath, 'preference.json')),
    host.app.preferredSystemLanguages,
  );
  const { t, getPageParams } = appLanguage;
  const title = getAppName(t);

  const resources = {
    applicationPath: host.app.paths.app,
    devServerOrigin,
    outsideFiles,
  };
  const router = registerSchemes(host, resources);
  const bridge = new BridgeModule(BridgeChannel);
  // The arrows look up `quitGuard` when they are called. Passing its methods directly would throw
  // a ReferenceError here, since the constant is declared further down.
  const currentWindow = createCurrentWindowFragment({
    onUnsavedDrafts: (count) => quitGuard.setUnsavedDraftCount(count),
    onUnfinishedWork: (text) => quitGuard.setUnfinishedWork(text),
    onReadyToQuit: () => quitGuard.setReadyToQuit(),
  });
  const openLink = (url: string): void => {
    // The test ignores case, as URL schemes do, so `MAILTO:` also leads to the hand-off and not to
    // the browser.
    if (/^mailto:/i.test(url)) handOff.openMailTo(url);
    else void openInBrowser(host, url);
  };
  const createWindow = createSecureWindowFactory(host, bridge, currentWindow, openLink, (window) =>
    promptReload(host.dialogs, window, t),
  );
  const mainWindow = new MainWindow({
    createWindow,
    session: host.session(),
    title,
    applicationPath: host.app.paths.app,
  });
  const { fragment: appFragment, closeLinks } = createAppFragment({
    app: host.app,
    createWindow,
    openLink,
  });
  const events = new EventEmitter<ApplicationEvents>();
  const unfinishedDownloads = createUnfinishedDownloads(join(userRootPath, 'unfinished-downloads'));
  // `once` drops the listener after the first event, so a repeated `started` can't run the
  // deletion while new downloads are being written.
  events.once('started', unfinishedDownloads.deleteLeftovers);
  // `trackWork` is wrapped for the same reason as the callbacks of `currentWindow`: the quit guard
  // doesn't exist yet.
  const saveAs = createSaveAs({
    dialogs: host.dialogs,
    downloadsPath: host.app.paths.downloads,
    quitGuard: { trackWork: (work) => quitGuard.trackWork(work) },
    write: unfinishedDownloads.write,
    t,
  });
  const preview = createPreviewEmlController({
    saveAs,
    createWindow,
    getPageParams,
    // A mail file can be opened before the main page is up. The action is held until
    // `homepageLoaded` resolves and is sent to the page then.
    startCompose: (action, mail) =>
      void handOff.appStatus.homepageLoaded().then(() => appFragment.send(action, mail)),
  });
  // These must be on the bridge before `openMainWindow` is called below, so that the page doesn't
  // load ahead of the API it talks to.
  for (const fragment of [appFragment, currentWindow.fragment, preview.fragment]) {
    bridge.registerFragment(fragment);
  }
  // No await since the schemes: second instances hand over as soon as the first listener exists.
  const handOff = setUpHandOff({ app: host.app, bridge, appFragment, mainWindow });
  void openMainWindow({ mainWindow, host, t });
  // Closes the circle: the guard asks the page for a backup through `currentWindow`, whose
  // callbacks report drafts, unfinished work and readiness back to the guard.
  const quitGuard = createQuitGuard({
    host,
    mainWindow,
    t,
    requestBackup: () => currentWindow.fragment.send('beforeQuit'),
  });
  void mainWindow.opened.then((window) => {
    // The reloaded page reports ready again.
    window.on('crashed', handOff.appStatus.resetHomepageLoad);
  });
  mainWindow.initilizeSpellCheck({ enabled: true, languages: host.app.preferredSystemLanguages });

  return {
    appStatus: handOff.appStatus,
    openFileHandler: handOff.openFileHandler,
    quitGuard,
    telemetry,
    host,
    bridge,
    router,
    resources,
    events,
    userRootPath,
    userDataLocation,
    client: describeClient(host),
    appLanguage,
    t,
    getPageParams,
    title,
    createWindow,
    getWindow: currentWindow.get,
    mainWindow,
    appFragment,
    closeLinks,
    previewEml: preview.previewEml,
    saveAs,
    cacheCleanup: [() => host.session().clearHttpCache()],
  };
}

/** How this client introduces itself to the mail service. */
function describeClient(host: DesktopHost): ServiceClient {
  const { clientIds, autoDiscoverUrls, package: product } = customConfiguration;
  const { version } = host.app;
  // On a platform without an entry the client id is an empty string. With version 2.1.0 on 64-bit
  // Linux, the text handed to `buildDesktopUserAgent` is `Mozilla/5.0 (Linux; x64) CorVane/2.1.0`.
  return {
    clientId: clientIds[currentPlatform] ?? '',
    userAgent: buildDesktopUserAgent({
      userAgent: `Mozilla/5.0 (${type()}; ${arch()}) ${product.productNameEn}/${version}`,
      deviceModel: getDesktopDeviceModel(),
    }),
    appVersion: version,
    autoDiscoverUrls,
    cookies: createAccountCookies(host.session()),
  };
}
