import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { BrowserProcess } from '../src/main/host/browser/browserProcess.ts';
import { findChromium } from '../src/main/host/browser/findChromium.ts';
import { type HostWindow, startHost } from '../src/main/host/index.ts';
import { startDisplay } from '../tests/e2e/support/startDisplay.ts';

export const name = 'Desktop host';

/** What the application below measures in its pages, in milliseconds. */
interface PageFigures {
  smallCall: number;
  largeAnswer: number;
  largeFetch: number;
  longestWait: number;
  longestWaitAlone: number;
}

export async function run(): Promise<{ figure: string; value: string; aim?: string }[]> {
  const display = await startDisplay();
  const folder = await mkdtemp(join(tmpdir(), 'bench-host-'));
  const environment = { ...process.env, DISPLAY: display.name, HOME: folder };
  const starts: number[] = [];
  const bareStarts: number[] = [];
  let figures: PageFigures | undefined;
  for (let round = 0; round < 5; round += 1) {
    bareStarts.push(await startBareBrowser(join(folder, 'bare'), environment));
    const application = await startApplication(environment);
    starts.push(application.start);
    figures ??= application.figures;
  }
  await display.stop();
  await rm(folder, { recursive: true, force: true });
  if (!figures) throw new Error('The pages measured nothing');
  const { smallCall, largeAnswer, largeFetch, longestWait, longestWaitAlone } = figures;
  return [
    {
      figure: 'Start to a window that answers, beside the bare browser',
      value: `${median(starts).toFixed()} ms, ${(median(starts) / median(bareStarts)).toFixed(2)} times`,
      aim: 'at most 1.5 times',
    },
    { figure: 'Small call', value: `${smallCall.toFixed(2)} ms`, aim: 'under 1.5 ms' },
    {
      figure: 'Answer of 5 MB JSON, beside HTTP',
      value: `${largeAnswer.toFixed()} ms, ${(largeAnswer / largeFetch).toFixed(2)} times`,
      aim: 'at most 1.5 times',
    },
    {
      figure: 'Longest wait of a small call while another window gets 100 MB',
      value: `${longestWait.toFixed()} ms; ${longestWaitAlone.toFixed()} ms without`,
      aim: 'at most 50 ms',
    },
  ];
}

/** The time that the browser alone needs to show a page. */
async function startBareBrowser(folder: string, environment: NodeJS.ProcessEnv): Promise<number> {
  const begin = performance.now();
  const browser = new BrowserProcess({
    program: findChromium(environment) ?? 'chromium',
    dataFolder: folder,
    switches: [],
    environment,
    schemes: [],
  });
  const { pipe } = browser;
  const drawn = new Promise<void>((resolve) => {
    pipe.browser.on('Target.attachedToTarget', async ({ sessionId, targetInfo }) => {
      if (targetInfo.type !== 'page') return;
      const page = pipe.session(sessionId);
      page.on('Page.lifecycleEvent', (event) => {
        if (event.name === 'firstContentfulPaint') resolve();
      });
      await page.send('Page.enable');
      await page.send('Page.setLifecycleEventsEnabled', { enabled: true });
    });
  });
  await pipe.browser.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  });
  await drawn;
  const time = performance.now() - begin;
  await browser.end();
  return time;
}

async function startApplication(
  environment: NodeJS.ProcessEnv,
): Promise<{ start: number; figures: PageFigures }> {
  const begin = performance.now();
  const application = spawn(process.execPath, [import.meta.filename, 'application'], {
    env: environment,
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  });
  await once(application, 'message');
  const start = performance.now() - begin;
  const [figures] = await once(application, 'message');
  await once(application, 'exit');
  return { start, figures: figures as PageFigures };
}

function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN;
}

/** The application that the figures are taken from: two windows, one of which asks the other way. */
async function runApplication(): Promise<void> {
  const host = await startHost({
    applicationPath: import.meta.dirname,
    applicationId: 'bench-host',
    applicationName: 'Bench',
    version: '1',
  });
  const script = { contentType: 'text/javascript', body: `(${measure})(messages)` };
  const page = { contentType: 'text/html', body: 'Hello<script src="script.js"></script>' };
  host.session().handleScheme('bench', ({ url }) => (url.endsWith('.js') ? script : page));
  const rows = Array.from({ length: 20_000 }, (_row, id) => ({
    id,
    subject: `Subject "${id}"`,
    preview: 'Grüße aus dem Büro, bis später. '.repeat(6),
  }));
  const bytes = new Uint8Array(100_000_000).fill(1);
  const server = createServer((_request, response) => {
    response.setHeader('Access-Control-Allow-Origin', '*').end(JSON.stringify(rows));
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');

  const open = async () => {
    const startScript = '(messages) => { globalThis.messages = messages; }';
    const window = await host.createWindow({
      width: 400,
      height: 300,
      title: 'Bench',
      startScript,
    });
    window.messages.handle('echo', (_event, value) => value);
    window.messages.handle('rows', () => rows);
    window.messages.handle('bytes', () => bytes);
    return window;
  };
  const first = await open();
  first.messages.handle('ready', () => process.send?.('ready'));
  first.messages.handle(
    'address',
    () => `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
  );
  let second: HostWindow | undefined;
  first.messages.handle('open', async () => {
    second = await open();
    second.messages.handle('ready', () => undefined);
    await second.loadUrl('bench://dist/page.html');
    await second.show();
  });
  first.messages.handle('load', () => {
    const loaded = new Promise((resolve) => second?.messages.handle('loaded', resolve));
    second?.messages.send('load');
    return loaded;
  });
  first.messages.handle('done', (_event, figures) => {
    process.send?.(figures);
    void host.app.quit();
  });
  await Promise.all([first.loadUrl('bench://dist/page.html'), first.show()]);
}

/** Runs in both windows, as text; only the first one measures. */
async function measure(messages: {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  on(channel: string, listener: () => void): void;
}): Promise<void> {
  const time = async (count: number, task: () => Promise<unknown>) => {
    const times: number[] = [];
    for (let index = 0; index < count; index += 1) {
      const begin = performance.now();
      await task();
      times.push(performance.now() - begin);
    }
    return times.sort((a, b) => a - b);
  };
  messages.on('load', async () => {
    for (let index = 0; index < 3; index += 1) await messages.invoke('bytes');
    await messages.invoke('loaded');
  });
  await messages.invoke('ready');
  const address = await messages.invoke('address').catch(() => undefined);
  if (typeof address !== 'string') return;
  const smallCall = (await time(300, () => messages.invoke('echo', { id: 1 })))[150];
  const largeAnswer = (await time(11, () => messages.invoke('rows')))[5];
  const largeFetch = (await time(11, async () => (await fetch(address)).json()))[5];
  /** The longest that a small call waits until something else has ended. */
  const measureWaits = async (task: Promise<unknown>) => {
    let isBusy = true;
    const ended = task.finally(() => {
      isBusy = false;
    });
    let longest = 0;
    while (isBusy) {
      const [wait = 0] = await time(1, () => messages.invoke('echo', 1));
      longest = Math.max(longest, wait);
      await new Promise((resolve) => setTimeout(resolve, 1));
    }
    await ended;
    return longest;
  };
  await messages.invoke('open');
  const longestWaitAlone = await measureWaits(new Promise((resolve) => setTimeout(resolve, 1000)));
  const longestWait = await measureWaits(messages.invoke('load'));
  await messages.invoke('done', {
    smallCall,
    largeAnswer,
    largeFetch,
    longestWait,
    longestWaitAlone,
  });
}

if (process.argv[2] === 'application') await runApplication();
