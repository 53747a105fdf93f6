import { type ChildProcess, spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { DebuggingPipe } from './debuggingPipe.ts';

/** The vendor's services and the browser's own offers, which an application has no use for. */
const unwantedFeatures = [
  'AutofillServerCommunication',
  'CertificateTransparencyComponentUpdater',
  'DialMediaRouteProvider',
  'MediaRouter',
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
  '--disable-extensions',
  '--disable-field-trial-config',
  '--disable-sync',
  '--no-pings',
  '--password-store=basic',
  `--disable-features=${unwantedFeatures.join()}`,
  // Windows are found and placed through the X display, which every Linux desktop offers.
  '--ozone-platform=x11',
  // The application decides when to end, not its last window.
  '--keep-alive-for-test',
  '--remote-debugging-pipe',
];

/** Only root has to go without the browser's sandbox, which it would refuse to start with. */
const rootSwitches = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];

export interface BrowserProcessOptions {
  program: string;
  /** The folder of all profiles. */
  dataFolder: string;
  switches: readonly string[];
  environment: NodeJS.ProcessEnv;
}

/** The browser behind all windows. */
export class BrowserProcess {
  readonly pipe: DebuggingPipe;
  /** Settles when the process has ended. */
  readonly ended: Promise<unknown>;
  /** Begins the names of all windows. */
  readonly windowMark = `window${randomBytes(8).toString('hex')}n`;
  /** The name of the window that the browser starts with. */
  readonly firstWindow: string;
  readonly #options: BrowserProcessOptions;
  readonly #child: ChildProcess;
  #lastWindow = 0;

  constructor(options: BrowserProcessOptions) {
    this.#options = options;
    this.firstWindow = this.#nameWindow();
    this.#child = spawn(
      options.program,
      [...fixedSwitches, ...options.switches, ...this.#windowSwitches(this.firstWindow)],
      { env: options.environment, stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] },
    );
    const [, , , output, input] = this.#child.stdio;
    this.pipe = new DebuggingPipe(input as Readable, output as Writable);
    this.ended = once(this.#child, 'exit');
  }

  /**
   * Opens a blank window and gives its name: its page has the address `blankPage(name)`. Run again,
   * the browser hands this over to its running process.
   */
  openWindow(profile?: string): string {
    const name = this.#nameWindow();
    const switches = profile ? [`--profile-directory=${profile}`] : [];
    spawn(this.#options.program, [...switches, ...this.#windowSwitches(name)], {
      env: this.#options.environment,
      stdio: 'ignore',
    });
    return name;
  }

  /** Ends the browser in good order, or by force when it takes too long. */
  async end(): Promise<void> {
    this.pipe.browser.send('Browser.close').catch(() => this.#child.kill());
    const isEnded = await Promise.race([this.ended, wait(5000, undefined, { ref: false })]);
    if (!isEnded) this.#child.kill('SIGKILL');
    await this.ended;
  }

  #nameWindow(): string {
    this.#lastWindow += 1;
    return this.windowMark + this.#lastWindow;
  }

  #windowSwitches(name: string): string[] {
    const { dataFolder } = this.#options;
    return [...rootSwitches, `--user-data-dir=${dataFolder}`, `--app=${blankPage(name)}`];
  }
}

/** The address of a named blank page. */
export function blankPage(name: string): string {
  return `data:text/html,${name}`;
}
