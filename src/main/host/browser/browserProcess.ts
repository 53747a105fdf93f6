import { type ChildProcess, spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { getBlankPage } from './applicationOrigin.ts';
import { DebuggingPipe } from './debuggingPipe.ts';
import { firstProfile, prepareProfile } from './profile.ts';

/** Mostly the vendor's services and offers, which an application has no use for. */
const unwantedFeatures = [
  // Mails are shown in frames without scripts; in processes of their own, these frames could not
  // load attachments, whose scheme is handled for the page's process alone.
  'IsolateSandboxedIframes',
  // It parses module scripts anew at every start, although their compiled form is in the cache.
  'BackgroundResourceFetch',
  'AutofillServerCommunication',
  'CertificateTransparencyComponentUpdater',
  'DialMediaRouteProvider',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'Translate',
];

const fixedSwitches = [
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--disable-background-networking',
  '--disable-client-side-phishing-detection',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-domain-reliability',
  '--disable-field-trial-config',
  '--disable-sync',
  '--no-pings',
  // These two send requests regardless, so point them at a port where nobody listens.
  '--component-updater=url-source=http://localhost:9/',
  // Not `--gaia-url`, for which the browser shows a warning bar to every user but root.
  `--gaia-config-contents=${JSON.stringify({ urls: { gaia_url: { url: 'http://localhost:9/' } } })}`,
  // Local storage is on the disk a second after a change, and not up to minutes later: a desktop that
  // logs out ends the browser without a warning.
  '--enable-aggressive-domstorage-flushing',
  // No question for the keyring's password at every start; only the owner can read the profile.
  '--password-store=basic',
  // Windows are found and placed through the X display, which every Linux desktop offers.
  '--ozone-platform=x11',
  // Some systems bring extensions for every user; `--disable-extensions` would undo the next switch.
  '--load-extension=',
  // Not `--keep-alive-for-test`, which puts the browser's own icon into the tray.
  '--remote-debugging-pipe',
];

/** Only root has to go without the browser's sandbox, which it would refuse to start with. */
const rootSwitches = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];

/** Any of these means a graphics processor: of most makers, NVIDIA's own driver, ARM, or WSL. */
const graphicsDevices = ['/dev/dri', '/dev/nvidiactl', '/dev/mali0', '/dev/dxg'];
export const hasGraphicsProcessor = graphicsDevices.some((path) => existsSync(path));

/** Chromium would load a software OpenGL, only to find that it renders faster without. */
const graphicsSwitches = hasGraphicsProcessor ? [] : ['--disable-gpu'];

export interface BrowserProcessOptions {
  program: string;
  /** The folder of all profiles. */
  dataFolder: string;
  switches: readonly string[];
  /** Features of Chromium to turn off, beside those that no application has a use for. */
  disabledFeatures: readonly string[];
  environment: NodeJS.ProcessEnv;
  /** Schemes of URLs that are the application's own business, such as "mailto". */
  schemes: readonly string[];
  /** The scheme of the application's pages, if it has any. */
  pageScheme?: string | undefined;
  /** Where the first window requests its blank page, see `listenSilently`. */
  silentPort?: number | undefined;
}

/** The browser behind all windows. */
export class BrowserProcess {
  readonly pipe: DebuggingPipe;
  /** Settles when the process has ended. */
  readonly ended: Promise<{ code: number | null; signal: NodeJS.Signals | null }>;
  /** This process has told the browser to end. */
  isEnding = false;
  /** The class names of this browser's windows on the display contain one of these. */
  readonly windowMarks: readonly string[];
  /** The name of the window that the browser starts with. */
  readonly firstWindow: string;
  readonly #options: BrowserProcessOptions;
  readonly #windowPrefix = `window${randomBytes(8).toString('hex')}n`;
  readonly #preparedProfiles = new Set<string>();
  readonly #child: ChildProcess;
  #lastWindow = 0;

  constructor(options: BrowserProcessOptions) {
    this.#options = options;
    // Windows that the browser opens on its own, with tabs, bear the name of its folder.
    this.windowMarks = [this.#windowPrefix, options.dataFolder];
    this.firstWindow = this.#nameWindow();
    const windowSwitches = this.#prepareWindow(this.firstWindow, firstProfile);
    const { environment, schemes } = options;
    const disabledFeatures = [...unwantedFeatures, ...options.disabledFeatures];
    this.#child = spawn(
      options.program,
      [
        ...fixedSwitches,
        ...graphicsSwitches,
        `--disable-features=${disabledFeatures.join()}`,
        ...options.switches,
        ...windowSwitches,
      ],
      {
        env: {
          ...environment,
          PATH: [join(import.meta.dirname, 'bin'), environment.PATH].join(delimiter),
          HOST_SCHEMES: schemes.join(' '),
          BREAKPAD_DUMP_LOCATION: join(options.dataFolder, 'Crash Reports'),
        },
        stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      },
    );
    const [, , , output, input] = this.#child.stdio;
    this.pipe = new DebuggingPipe(input as Readable, output as Writable);
    this.ended = once(this.#child, 'exit').then(([code, signal]) => ({ code, signal }));
  }

  get dataFolder(): string {
    return this.#options.dataFolder;
  }

  /**
   * Opens a blank window and returns its name: its page has the URL `getBlankPage(name)`. Run again,
   * the browser hands this over to its running process.
   */
  async openWindow(profile: string): Promise<string> {
    const name = this.#nameWindow();
    const launcher = spawn(this.#options.program, this.#prepareWindow(name, profile), {
      env: this.#options.environment,
      stdio: 'ignore',
    });
    await once(launcher, 'spawn');
    return name;
  }

  getBlankPage(name: string): string {
    const { pageScheme, silentPort } = this.#options;
    return getBlankPage(name, pageScheme, name === this.firstWindow ? silentPort : undefined);
  }

  /** Ends the browser in good order, or by force when it takes too long. */
  async end(): Promise<void> {
    this.isEnding = true;
    // It may be ending already, with its last window.
    this.pipe.browser.send('Browser.close').catch(() => undefined);
    const isEnded = await Promise.race([this.ended, wait(5000, undefined, { ref: false })]);
    if (!isEnded) this.#child.kill('SIGKILL');
    await this.ended;
  }

  #nameWindow(): string {
    this.#lastWindow += 1;
    return this.#windowPrefix + this.#lastWindow;
  }

  /** The switches that open a window. */
  #prepareWindow(name: string, profile: string): string[] {
    const { dataFolder, schemes } = this.#options;
    if (!this.#preparedProfiles.has(profile)) prepareProfile(dataFolder, profile, schemes);
    this.#preparedProfiles.add(profile);
    return [
      ...rootSwitches,
      `--user-data-dir=${dataFolder}`,
      `--profile-directory=${profile}`,
      `--app=${this.getBlankPage(name)}`,
    ];
  }
}
