import { chmodSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { DesktopApp } from './app/hostApp.ts';
import { findPaths } from './app/paths.ts';
import { claimDataFolder } from './app/singleInstance.ts';
import { BrowserProcess } from './browser/browserProcess.ts';
import { findChromium } from './browser/findChromium.ts';
import { waitForFormerBrowser } from './browser/formerBrowser.ts';
import { LoopbackTransfer } from './browser/loopbackTransfer.ts';
import { ChromiumClipboard } from './clipboard.ts';
import { XDisplay } from './desktop/xDisplay.ts';
import { XWindows } from './desktop/xWindows.ts';
import { findDialogs } from './dialogs/findDialogs.ts';
import { ChromiumSession } from './hostSession.ts';
import type { DesktopHost } from './hostTypes.ts';
import { MessageBuses } from './services/messageBus.ts';
import { Network } from './services/network.ts';
import { Notifications } from './services/notifications.ts';
import { openExternal } from './services/openExternal.ts';
import { Power } from './services/power.ts';
import { Windows } from './windows/windows.ts';

export interface HostOptions {
  /** The application's own folder, which holds `dist` and `resources`. */
  applicationPath: string;
  /** Names the application's folders and files, such as "corvane-desktop". */
  applicationId: string;
  /** What people read. */
  applicationName: string;
  version: string;
  /** The command line without runtime and script. */
  arguments?: readonly string[];
  environment?: NodeJS.ProcessEnv;
  /** Where the application keeps its data, in place of the usual folder. */
  userDataPath?: string;
  /** Schemes of the application's own addresses: what leads there comes as a navigation. */
  schemes?: readonly string[];
  /** Further switches for Chromium, such as "--remote-debugging-port=9222". */
  browserSwitches?: readonly string[];
}

/**
 * Connects the main process with the desktop. The browser behind the windows starts at once, so
 * call this first and load the rest meanwhile.
 *
 * A later start for the same data folder hands its command line to the running application and
 * ends here. So does, with a line on standard error, one that finds no display or no Chromium.
 */
export async function startHost(options: HostOptions): Promise<DesktopHost> {
  const environment = options.environment ?? process.env;
  const args = options.arguments ?? process.argv.slice(2);
  const program = findChromium(environment);
  if (!program) return refuse('Chromium is missing: install the package "chromium".');
  const noDisplay = 'No X display answers: start this from a desktop, or set DISPLAY to one.';
  if (!environment.DISPLAY) return refuse(noDisplay);

  const paths = findPaths({ ...options, environment });
  mkdirSync(paths.userData, { recursive: true, mode: 0o700 });
  const instance = await claimDataFolder(paths.userData, {
    arguments: args,
    workingDirectory: process.cwd(),
  });
  if (!instance) process.exit(0);

  const dataFolder = join(paths.userData, 'browser');
  mkdirSync(dataFolder, { recursive: true });
  chmodSync(dataFolder, 0o700);
  await waitForFormerBrowser(dataFolder);
  const browser = new BrowserProcess({
    program,
    dataFolder,
    switches: options.browserSwitches ?? [],
    environment,
    schemes: ['mailto', ...(options.schemes ?? [])],
  });
  const [display, transfer] = await Promise.all([
    XDisplay.connect(environment.DISPLAY).catch(() => refuse(noDisplay)),
    LoopbackTransfer.start(),
  ]);
  const xWindows = new XWindows(display, {
    windowClass: options.applicationId,
    marks: [browser.windowMark, dataFolder],
  });
  const windows = new Windows(browser, xWindows, transfer);

  const app = new DesktopApp({
    ...options,
    arguments: args,
    environment,
    paths,
    closeWindows: () => windows.closeAll(),
    endServices: () => browser.end(),
  });
  instance.onLaterStart((start) => app.handleLaterStart(start));
  windows.onAllClosed = () => app.handleAllWindowsClosed();
  void browser.ended.then(() => app.quit());

  const sessions = new Map<string | undefined, ChromiumSession>();
  const session = (partition?: string) => {
    const findPage = (profile: string) => windows.findPage(profile);
    const known = sessions.get(partition) ?? new ChromiumSession(findPage, transfer, partition);
    sessions.set(partition, known);
    return known;
  };
  const buses = new MessageBuses(environment);
  const notifications = new Notifications(buses, {
    id: options.applicationId,
    name: options.applicationName,
  });
  return {
    app,
    dialogs: findDialogs(environment),
    clipboard: new ChromiumClipboard(() => windows.findApplicationWindow(), transfer),
    power: new Power(buses),
    network: new Network(buses),
    createWindow: (windowOptions) =>
      windows.create(windowOptions, session(windowOptions.partition)),
    session,
    openExternal: (url) => openExternal(url, environment),
    showNotification: (notification) => notifications.show(notification),
  };
}

function refuse(reason: string): never {
  process.stderr.write(`${reason}\n`);
  process.exit(1);
}
