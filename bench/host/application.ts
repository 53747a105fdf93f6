/*
 * Runs a small desktop application that measures calls between its pages and this process. It
 * starts the host, serves two in-memory responses under the `bench` scheme, and answers the
 * channels on which the pages call. The page script `measure` drives the run: it signals `ready`,
 * waits for the address of a local HTTP server, times small and large calls, and has a second
 * window opened to load the channel. The figures then go to the parent process over IPC, and the
 * application quits.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { enableCompileCache } from 'node:module';
import type { AddressInfo } from 'node:net';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { HostWindow } from '../../src/main/host/index.ts';

/** What this application measures in its pages, in milliseconds. */
export interface PageFigures {
  smallCall: number;
  largeResponse: number;
  largeFetch: number;
  longestWait: number;
  longestWaitAlone: number;
}

// An application that keeps its compiled code starts its browser some 50 ms earlier.
enableCompileCache(join(homedir(), 'compiled'));
/**
 * A static import would be evaluated before the line above runs, and the host's modules would then
 * load without the compile cache.
 */
const { startHost } = await import('../../src/main/host/index.ts');

const host = await startHost({
  applicationPath: import.meta.dirname,
  applicationId: 'bench-host',
  applicationName: 'Bench',
  version: '1',
});
/**
 * The function's source text becomes the page's script, so `measure` can use nothing from this
 * module's scope. The `messages` in the call is the global that the start script in `open` sets.
 */
const script = { contentType: 'text/javascript', body: `(${measure})(messages)` };
const page = { contentType: 'text/html', body: 'Hello<script src="script.js"></script>' };
host.session().handleScheme('bench', ({ url }) => (url.endsWith('.js') ? script : page));
const open = async () => {
  const startScript = '(messages) => { globalThis.messages = messages; }';
  const window = await host.createWindow({
    width: 400,
    height: 300,
    title: 'Bench',
    startScript,
  });
  window.messages.handle('echo', (_event, value) => value);
  // `rows` and `bytes` are declared further down. That works because handlers read them when
  // called, and the pages ask for them only after the address is resolved, which happens below
  // both declarations.
  window.messages.handle('rows', () => rows);
  window.messages.handle('bytes', () => bytes);
  return window;
};
const first = await open();
first.messages.handle('ready', () => process.send?.('ready'));
/**
 * A page may ask for the address before the server listens; the promise holds the answer back
 * until then.
 */
const address = Promise.withResolvers<string>();
first.messages.handle('address', () => address.promise);
let second: HostWindow | undefined;
first.messages.handle('open', async () => {
  second = await open();
  // This window gets no `address` handler, so `measure` times nothing here and just leaves its
  // `load` listener in place.
  second.messages.handle('ready', () => undefined);
  await second.loadUrl('bench://dist/page.html');
  await second.show();
});
first.messages.handle('load', () => {
  // The `loaded` handler must be set before `load` is sent. The second page calls it after
  // fetching the 100 MB three times, so the reply to the first page marks the end of the transfer.
  const loaded = new Promise((resolve) => second?.messages.handle('loaded', resolve));
  second?.messages.send('load');
  return loaded;
});
first.messages.handle('done', (_event, figures) => {
  process.send?.(figures);
  void host.app.quit();
});
await Promise.all([first.loadUrl('bench://dist/page.html'), first.show()]);

// Start-up is done; now serve what the pages request.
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
address.resolve(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);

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
  // The times are sorted, so an index picks the median: 5 is the exact middle of 11, and 150 is
  // the upper of the two middle ones of 300.
  const smallCall = (await time(300, () => messages.invoke('echo', { id: 1 })))[150];
  const largeResponse = (await time(11, () => messages.invoke('rows')))[5];
  const largeFetch = (await time(11, async () => (await fetch(address)).json()))[5];
  /** The longest that a small call waits until something else has ended. */
  const measureWaits = async (task: Promise<unknown>) => {
    let isBusy = true;
    const ended = task.finally(() => {
      isBusy = false;
    });
    let longest = 0;
    // Small calls go out one after another, with a pause of at least 1 ms, until the task settles.
    // A call that was sent before the end still counts in full.
    while (isBusy) {
      const [wait = 0] = await time(1, () => messages.invoke('echo', 1));
      longest = Math.max(longest, wait);
      await new Promise((resolve) => setTimeout(resolve, 1));
    }
    // Passes on a failure of the task, which the loop alone would take for a normal end.
    await ended;
    return longest;
  };
  await messages.invoke('open');
  // The baseline: a second of the same calls with the second window open but idle.
  const longestWaitAlone = await measureWaits(new Promise((resolve) => setTimeout(resolve, 1000)));
  const longestWait = await measureWaits(messages.invoke('load'));
  await messages.invoke('done', {
    smallCall,
    largeResponse,
    largeFetch,
    longestWait,
    longestWaitAlone,
  });
}
