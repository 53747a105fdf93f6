/*
 * Reads the arguments of this start and of later ones, and passes mail files to the open-file
 * handler and mailto links to the page that composes mail. Both kinds of start go through the same
 * function, whose result decides whether a later start also brings up the main window. Reports
 * from the home page feed the status that mail links wait for.
 */
import type { BridgeFragment, BridgeModule } from 'desktop-bridge';
import type { AppContract } from '#common/bridge/app.ts';
import type { HostApp } from '../host/index.ts';
import { createHomepageLoadJSAPI } from '../jsapi/homepageLoadFragment.ts';
import { argumentsToString } from '../monitor/argumentsToString.ts';
import { getLogger } from '../monitor/logger.ts';
import {
  type AppStatusReady,
  createMailToUriHandler,
  createOpenFileHandler,
  createWaitForAppStatusReady,
  type OpenFileHandler,
  parseKnownParamsFromArgv,
} from '../service/handOff/index.ts';
import type { MainWindow } from '../window/mainWindow.ts';

const logger = getLogger('main.index');

/** Takes files and links from this start and later ones, and keeps them until they can be opened. */
export function setUpHandOff({
  app,
  bridge,
  appFragment,
  mainWindow,
}: {
  app: HostApp;
  bridge: BridgeModule;
  appFragment: BridgeFragment<AppContract>;
  mainWindow: MainWindow;
}): { openFileHandler: OpenFileHandler; appStatus: AppStatusReady; openMailTo(uri: string): void } {
  const openFileHandler = createOpenFileHandler();
  const appStatus = createWaitForAppStatusReady();
  bridge.registerFragment(
    createHomepageLoadJSAPI({
      onHomePageReady: appStatus.setHomepageLoadDone,
      onHomePageStopped: appStatus.resetHomepageLoad,
    }),
  );
  const handleMailToUri = createMailToUriHandler({
    // The message is sent only after the home page has loaded, so a link that arrives during the
    // start is held by the pending promise.
    composeMail: (mail) =>
      void appStatus.homepageLoaded().then(() => appFragment.send('composeMail', mail)),
  });

  function openMailTo(uri: string): void {
    const handled = handleMailToUri(uri);
    if (handled.isErr()) logger.error(handled.value.reason);
  }

  // Returns true only for an eml file for which the handler has an opener once the file is handed
  // over. A mailto link gives false, as do arguments with neither, so a later start then shows the
  // main window.
  async function take(args: readonly string[], workingDirectory: string): Promise<boolean> {
    const handOff = await parseKnownParamsFromArgv(args, workingDirectory);
    if (handOff.type === 'eml') {
      // The file is handed over even if no opener exists yet. The check afterwards only affects
      // the return value.
      openFileHandler.openFile(handOff.filePath);
      return openFileHandler.has('.eml');
    }
    if (handOff.type === 'mailto') openMailTo(handOff.uri);
    return false;
  }

  app.onSecondInstance(async (args, workingDirectory) => {
    logger.debug(`second-instance: ${argumentsToString(args)}`);
    const isShown = await take(args, workingDirectory);
    // Where nothing opens yet, the user sees at least what it waits for.
    if (!isShown) await mainWindow.show();
  });
  // The result is ignored here, so this start doesn't show the main window from this place. The
  // working directory goes along, as it does for later starts.
  void take(app.arguments, process.cwd());
  return { openFileHandler, appStatus, openMailTo };
}
