import { accessSync, chmodSync, constants, existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { enableCompileCache } from 'node:module';
import { join } from 'node:path';
import { launchVariables } from './app/launchVariables.ts';
import { findPaths } from './app/paths.ts';
import { findSystemLanguages } from './app/systemLanguages.ts';
import { findTextLocale } from './app/textLocale.ts';
import { findBrowserLanguage } from './browser/browserLanguage.ts';
import { BrowserProcess } from './browser/browserProcess.ts';
import { findChromium } from './browser/findChromium.ts';
import { firstProfile } from './browser/profile.ts';
import { listenSilently } from './browser/silentPort.ts';
import { prepareSpellCheck } from './browser/spellCheck.ts';
import { openTransferPort } from './browser/transferPort.ts';
import { holdDataFolder } from './dataFolder.ts';
import { endSignals } from './endSignals.ts';
import type { DesktopHost } from './hostTypes.ts';
import { refuseStart } from './refuseStart.ts';

// Nothing more than the browser's start needs: the rest loads while the browser does.

/** A browser keeps a process ready for the next website, but these windows show no others. */
const disabledFeatures = ['SpareRendererForSitePerProcess'];

const enabledFeatures = [
  // The network code runs on a thread of the browser's own process. A process of its own takes 17 MB,
  // and would be no safer: on Linux, Chromium gives it no sandbox.
  'NetworkServiceInProcess2',
  // Scripts can name the functions to compile with them, see `compileStartFunctions`.
  'JavaScriptCompileHintsPerFunctionMagicRuntime',
  // Without it, the spelling of a text that the page itself has focused, such as a draft that is opened
  // again, is checked only where the user types. It protects words that users have added from web pages.
  'UnrestrictSpellingAndGrammarForTesting',
];

const scriptFlags = [
  // By default, a page keeps the garbage of an action until eight seconds have passed without
  // another, which is longer than users take to read most mails.
  '--gc-memory-reducer-start-delay-ms=2000',
  // By default, V8 optimises functions after 400 calls. What a view calls as it first opens reaches
  // that all at once, and on two cores the compiler then takes the page's time.
  '--invocation-count-for-maglev=1500',
];

const endProcess = () => process.exit(0);

export interface HostOptions {
  /** The application's own folder, which holds `dist` and `resources`. */
  applicationPath: string;
  /** Names the application's folders and files, such as "corvane-desktop". */
  applicationId: string;
  /** What people read. */
  applicationName: string;
  version: string;
  /** Small PNG files of the application's icon, the largest last. */
  iconPaths?: readonly string[];
  /** The command line without runtime and script. */
  arguments?: readonly string[];
  environment?: NodeJS.ProcessEnv;
  /** Where the application keeps its data, in place of the usual folder. */
  userDataPath?: string;
  /** Schemes of the application's own URLs: what leads there comes as a navigation. */
  schemes?: readonly string[];
  /** The scheme of the application's pages, which open faster when the browser knows it. */
  pageScheme?: string;
  /** The size that the first window will probably have, which saves the browser a new layout. */
  firstWindowSize?: { width: number; height: number };
  /** Further switches for Chromium, such as "--remote-debugging-port=9222". */
  browserSwitches?: readonly string[];
}

/** The browser behind the windows, which has just been started. */
export interface StartingHost {
  /** Without a display, it calls back, tells the user and ends the process. */
  connect(onNoDisplay?: () => void): Promise<DesktopHost>;
}

/** Connects the main process with the desktop. */
export async function startHost(options: HostOptions): Promise<DesktopHost> {
  return (await startBrowser(options)).connect();
}

/**
 * Starts the browser behind the windows. It takes long, so call this first and load the rest
 * meanwhile, but not before: importing a module blocks this process until all it imports is read.
 *
 * A later start for the same data folder hands its command line to the running application and
 * ends here. So does, having told the user why, one that finds no display or no Chromium, or can't
 * write into the folder.
 */
export async function startBrowser(options: HostOptions): Promise<StartingHost> {
  // Killed, it would look like a version that can't start. Once it is connected, it quits in good order.
  for (const signal of endSignals) process.on(signal, endProcess);
  const environment = options.environment ?? process.env;
  // They are not for the programs that this process starts.
  for (const name of Object.keys(launchVariables)) delete environment[name];
  const args = options.arguments ?? process.argv.slice(2);
  const refuse = (reason: string, cause?: unknown) => refuseStart(reason, options, cause);
  const program = findChromium(environment);
  if (!program || !existsSync(program))
    return refuse('Chromium is missing: install the package "chromium".');
  const noDisplay = 'No X display answers: start this from a desktop, or set DISPLAY to one.';
  const { DISPLAY } = environment;
  if (!DISPLAY) return refuse(noDisplay);

  const paths = findPaths({ ...options, environment });
  try {
    mkdirSync(paths.userData, { recursive: true, mode: 0o700 });
    accessSync(paths.userData, constants.W_OK);
  } catch {
    return refuse(`The data folder can't be written to: ${paths.userData}`);
  }
  // What this process loads from here on, it has compiled at its next start.
  enableCompileCache(join(paths.userData, 'compiled'));
  const textLocale = findTextLocale(environment);
  const instance = await holdDataFolder(paths.userData, {
    arguments: args,
    workingDirectory: process.cwd(),
  }).catch((error: Error) => refuse(error.message, error));
  if (!instance) process.exit(0);
  // Lists of processes would show the name of Node. `process.title` would replace the arguments, too.
  writeFileSync('/proc/self/comm', options.applicationName);

  const dataFolder = join(paths.userData, 'browser');
  // With `recursive`, Node reports a used-up quota as a missing folder.
  if (!existsSync(dataFolder)) mkdirSync(dataFolder);
  chmodSync(dataFolder, 0o700);
  prepareSpellCheck({
    dataFolder,
    profile: firstProfile,
    languages: findSystemLanguages(environment),
    ownFolder: join(options.applicationPath, 'resources/common/dictionaries'),
  });
  const [silentPort, transferPort] = await Promise.all([
    listenSilently(),
    openTransferPort(join(dataFolder, 'transfer.json')),
  ]);
  const { firstWindowSize } = options;
  const browser = new BrowserProcess({
    program,
    dataFolder,
    switches: [
      `--enable-features=${enabledFeatures.join()}`,
      `--js-flags=${scriptFlags.join(' ')}`,
      // A page needs a permission to load from this machine. The browser refuses it to a page that has
      // just taken the place of another, although it is granted, and the page then has no scripts.
      `--ip-address-space-overrides=127.0.0.1:${transferPort.port}=public`,
      ...(firstWindowSize
        ? [`--window-size=${firstWindowSize.width},${firstWindowSize.height}`]
        : []),
      ...(options.browserSwitches ?? []),
    ],
    disabledFeatures,
    environment: {
      ...environment,
      ...(await textLocale),
      ...findBrowserLanguage(dataFolder, environment),
    },
    schemes: ['mailto', ...(options.schemes ?? [])],
    pageScheme: options.pageScheme,
    silentPort,
  });
  return {
    async connect(onNoDisplay) {
      const [{ XDisplay }, { connectHost }] = await Promise.all([
        import('./desktop/xDisplay.ts'),
        import('./connectHost.ts'),
      ]);
      const display = await XDisplay.connect(DISPLAY).catch(async () => {
        onNoDisplay?.();
        // It would go on writing into the data folder.
        await browser.end();
        return refuse(noDisplay);
      });
      const connecting = connectHost({
        ...options,
        arguments: args,
        environment,
        paths,
        instance,
        browser,
        display,
        transferPort,
      });
      for (const signal of endSignals) process.off(signal, endProcess);
      return connecting;
    },
  };
}
