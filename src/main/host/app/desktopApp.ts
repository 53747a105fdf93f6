/*
 * Runs the application's life as a process: how it ends, starts again and hears of later starts. A
 * quit, whether requested by a caller or by a signal, is one shared promise that takes listeners,
 * windows and services through a fixed order; while it exists, later starts are refused.
 * Relaunching and the registration for a URL scheme build on the same command line, so both start
 * the same program with the same launch variables.
 */
import { spawn } from 'node:child_process';
import { endSignals } from '../endSignals.ts';
import type { HostApp, HostPaths, Unsubscribe } from '../hostTypes.ts';
import { setDefaultProtocolClient } from './defaultProtocolClient.ts';
import { launchVariables } from './launchVariables.ts';
import type { LaterStart } from './singleInstance.ts';
import { findSystemLanguages } from './systemLanguages.ts';

type QuitListeners = Set<() => void | Promise<void>>;
type SecondInstanceListener = Parameters<HostApp['onSecondInstance']>[0];

export interface DesktopAppOptions {
  applicationId: string;
  applicationName: string;
  version: string;
  arguments: readonly string[];
  environment: NodeJS.ProcessEnv;
  paths: HostPaths;
  /** Closes the windows, without asking them. */
  closeWindows(): Promise<void>;
  /** Ends what runs beside this process. */
  endServices(): Promise<void>;
}

/** The application as a process of this desktop. */
export class DesktopApp implements HostApp {
  readonly paths: HostPaths;
  readonly version: string;
  readonly arguments: readonly string[];
  readonly preferredSystemLanguages: readonly string[];
  readonly #options: DesktopAppOptions;
  readonly #beforeQuitListeners: QuitListeners = new Set();
  readonly #quitListeners: QuitListeners = new Set();
  readonly #secondInstanceListeners = new Set<SecondInstanceListener>();
  /**
   * Never reset, as an end that has begun can't be called off.
   */
  #quitting: Promise<void> | undefined;

  constructor(options: DesktopAppOptions) {
    this.#options = options;
    this.paths = options.paths;
    this.version = options.version;
    this.arguments = options.arguments;
    this.preferredSystemLanguages = findSystemLanguages(options.environment);
    // A listener replaces Node's default for such a signal, which would end the process before
    // anything is closed.
    for (const signal of endSignals) process.on(signal, () => this.quit());
  }

  get isQuitting(): boolean {
    return this.#quitting !== undefined;
  }

  quit(): Promise<void> {
    // A second signal or request joins the end that is under way instead of running the listeners
    // again.
    this.#quitting ??= this.#endInOrder();
    return this.#quitting;
  }

  /**
   * Skips the listeners and the closing of windows that `quit` goes through, but handlers of the
   * process's `exit` event still run, among them the one that `relaunch` adds.
   */
  exit(code: number): never {
    // The browser ends by itself, in good order, as soon as its pipes close with this process.
    process.exit(code);
  }

  relaunch(args = this.arguments.filter((argument) => argument.startsWith('--'))): void {
    const [program = process.execPath, ...rest] = this.#command;
    // This only prepares the new start; the caller still has to end the process. `spawn` fits here
    // because it starts the program synchronously, and an `exit` handler can't wait for anything.
    // Detached, the new process outlives this one.
    process.on('exit', () => {
      spawn(program, [...rest, ...args], { detached: true, stdio: 'inherit' }).unref();
    });
  }

  beforeQuit(listener: () => void | Promise<void>): Unsubscribe {
    this.#beforeQuitListeners.add(listener);
    return () => this.#beforeQuitListeners.delete(listener);
  }

  onQuit(listener: () => void | Promise<void>): Unsubscribe {
    this.#quitListeners.add(listener);
    return () => this.#quitListeners.delete(listener);
  }

  onSecondInstance(listener: SecondInstanceListener): Unsubscribe {
    this.#secondInstanceListeners.add(listener);
    return () => this.#secondInstanceListeners.delete(listener);
  }

  setAsDefaultProtocolClient(scheme: string): Promise<boolean> {
    const { applicationId, applicationName, environment } = this.#options;
    return setDefaultProtocolClient({
      scheme,
      applicationId,
      applicationName,
      environment,
      command: this.#command,
      home: this.paths.home,
    });
  }

  /** False while nobody can do anything about it: before anyone listens, and during the end. */
  handleLaterStart({ arguments: args, workingDirectory }: LaterStart): boolean {
    if (this.#quitting || this.#secondInstanceListeners.size === 0) return false;
    // Iterates over a copy, so that a listener may subscribe or unsubscribe others meanwhile.
    for (const listener of [...this.#secondInstanceListeners]) listener(args, workingDirectory);
    return true;
  }

  /** What starts this application again, up to its own arguments. */
  get #command(): string[] {
    const variables = Object.entries(launchVariables).map(([name, value]) => `${name}=${value}`);
    // `env` sets the variables because they have to be there before the process begins, as in `env
    // MALLOC_ARENA_MAX=1 node main.js`. The slice takes just the script, and nothing if there is
    // none.
    return [
      'env',
      ...variables,
      process.execPath,
      ...process.execArgv,
      ...process.argv.slice(1, 2),
    ];
  }

  async #endInOrder(): Promise<void> {
    try {
      // These listeners finish before the windows close, and the services end last, so that the
      // listeners of both kinds can still use them.
      await runAll(this.#beforeQuitListeners);
      await this.#options.closeWindows();
      await runAll(this.#quitListeners);
      await this.#options.endServices();
    } finally {
      // Also reached when closing the windows or ending the services fails, so that an error
      // doesn't keep the process alive.
      process.exit();
    }
  }
}

async function runAll(listeners: QuitListeners): Promise<void> {
  // The async wrapper turns an exception into a rejection, so that one failing listener doesn't
  // keep the rest from being called. They run side by side, and the slowest decides when the next
  // stage begins.
  const endings = [...listeners].map(async (listener) => listener());
  for (const ending of await Promise.allSettled(endings)) {
    if (ending.status === 'rejected') console.error('A quit listener failed:', ending.reason);
  }
}
