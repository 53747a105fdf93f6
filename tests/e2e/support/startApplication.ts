import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { getApplicationArguments, launchVariables } from '../../../scripts/buildApplication.ts';

/** On a busy machine, a window can take half a minute to open. */
const stepTimeoutMs = 60_000;
/** For a page that has begun to load. */
const contentTimeoutMs = 10_000;

/** The real application, started as a user starts it, and seen through its own browser. */
export interface Application {
  /** What it has written to its console. */
  output(): string;
  /** What its windows show, for the report of a failed test. */
  describePages(): Promise<string>;
  /**
   * The window that shows a page of the application, such as "loginV2". Give the profile when the
   * application has started itself again on another one.
   */
  page(name: string, profile?: string): Promise<Page>;
  /** Ends it in good order and returns its exit code. */
  quit(): Promise<number | null>;
  /** Ends it as a crash does. */
  kill(): Promise<void>;
  /** Ends all its processes at once, as a desktop may at a logout. Start it with `ownGroup`. */
  killAll(): Promise<void>;
  readonly exited: Promise<number | null>;
}

/** A `launcher` that puts the application and its browser into a process group of their own. */
export const ownGroup = ['setsid'];

export function startApplication(options: {
  /** The user's home directory. */
  home: string;
  display: string | undefined;
  arguments?: readonly string[];
  environment?: Readonly<Record<string, string>>;
  /** Where the profile is looked for; below `home` when absent. */
  userDataPath?: string;
  workingDirectory?: string;
  /** A command that runs the application, which follows as its arguments. */
  launcher?: readonly string[];
  /** Starts an installed application, in place of the build. */
  command?: readonly string[];
}): Application {
  const { home, userDataPath = join(home, '.config/corvane-desktop-local') } = options;
  const { command = [process.execPath, ...getApplicationArguments()] } = options;
  const [program = '', ...programArguments] = [...(options.launcher ?? []), ...command];
  const child = spawn(
    program,
    [...programArguments, '--remote-debugging-port=0', ...(options.arguments ?? [])],
    {
      cwd: options.workingDirectory ?? home,
      env: {
        PATH: process.env.PATH,
        HOME: home,
        LANG: 'en_US.UTF-8',
        ...(options.display && { DISPLAY: options.display }),
        ...launchVariables,
        ...options.environment,
      },
      stdio: ['ignore', 'pipe', 'pipe'],
    },
  );
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
  }
  // The output stays open while an application runs that this one has started in its own place.
  let hasEnded = false;
  const exited = once(child, 'close').then(([code]) => {
    hasEnded = true;
    return code as number | null;
  });

  /** The URL of the browser, as soon as it shows a page. */
  const findBrowserWith = async (name: string, profile: string) => {
    if (hasEnded) throw new Error(`The application has ended: ${output}`);
    const address = await readBrowserUrl(profile);
    // An earlier start may have left a port behind that nobody listens on any more.
    const list = address && (await fetch(`${address}/json/list`).catch(() => undefined));
    const targets: { url: string }[] = list ? await list.json() : [];
    return targets.some(({ url }) => isPage(url, name)) ? address : undefined;
  };

  return {
    output: () => output,
    async describePages() {
      const address = await readBrowserUrl(userDataPath);
      const browser =
        address &&
        (await chromium
          .connectOverCDP(address, { timeout: contentTimeoutMs })
          .catch(() => undefined));
      const pages = browser ? browser.contexts().flatMap((context) => context.pages()) : [];
      const texts = pages.map(async (page) => {
        const text = await page.innerText('body', { timeout: contentTimeoutMs }).catch(String);
        const content = text.trim() ? text.slice(0, 1000) : await describeLoading(page);
        return `${page.url().split('?', 1)}: ${content}`;
      });
      return (await Promise.all(texts)).join('\n');
    },
    exited,
    async page(name, profile = userDataPath) {
      return until(`the page ${name}`, async () => {
        const address = await findBrowserWith(name, profile);
        // The browser of an earlier start may be ending just now.
        const browser = address && (await chromium.connectOverCDP(address).catch(() => undefined));
        if (!browser) return undefined;
        const pages = browser.contexts().flatMap((context) => context.pages());
        const page = pages.find((one) => isPage(one.url(), name));
        if (page && (await hasContent(page))) {
          page.setDefaultTimeout(stepTimeoutMs);
          return page;
        }
        // A page that was only being opened when the connection began never shows in it, or perhaps
        // without its content.
        await browser.close();
        return undefined;
      });
    },
    async quit() {
      child.kill('SIGTERM');
      return exited;
    },
    async kill() {
      child.kill('SIGKILL');
      await exited;
    },
    async killAll() {
      if (child.pid) process.kill(-child.pid, 'SIGKILL');
      await exited;
    },
  };
}

/** Where a profile's browser can be driven from, once it has started. */
async function readBrowserUrl(profile: string): Promise<string | undefined> {
  const file = join(profile, 'browser/DevToolsActivePort');
  const [port] = (await readFile(file, 'utf8').catch(() => '')).split('\n');
  return port ? `http://127.0.0.1:${port}` : undefined;
}

/** How far an empty page has come, and what it could not load. */
async function describeLoading(page: Page): Promise<string> {
  const describe = () => {
    const resources = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    const missing = resources.filter(({ responseStatus }) => responseStatus !== 200);
    const names = missing.map(({ name, responseStatus }) => `${name} ${responseStatus}`);
    return `(empty, ${document.readyState}, ${resources.length} files, without ${names})`;
  };
  const hasStopped = new Promise<string>((resolve) =>
    setTimeout(resolve, contentTimeoutMs, '(empty, and no longer responding)'),
  );
  return Promise.race([page.evaluate(describe).catch(String), hasStopped]);
}

async function hasContent(page: Page): Promise<boolean> {
  try {
    const content = page.locator('#root > *').first();
    await content.waitFor({ state: 'attached', timeout: contentTimeoutMs });
    return true;
  } catch {
    console.error(`Nothing of ${page.url().split('?', 1)} shows. Connecting again.`);
    return false;
  }
}

function isPage(url: string, name: string): boolean {
  return URL.parse(url)?.pathname.endsWith(`/${name}.html`) ?? false;
}

/** Polls until `find` returns a value. */
export async function until<T>(
  what: string,
  find: () => T | Promise<T>,
  timeoutMs = stepTimeoutMs,
): Promise<Exclude<T, undefined | false | ''>> {
  const end = performance.now() + timeoutMs;
  while (performance.now() < end) {
    const found = await find();
    if (found) return found as Exclude<T, undefined | false | ''>;
    await wait(25);
  }
  throw new Error(`Waited ${timeoutMs / 1000} s for ${what}`);
}
