/*
 * Compares requests that a page sends through the bridge and the service client with plain HTTP
 * from Node and with the page's own fetch. The process that runs the benchmark plays the mail
 * service and forks this module again; the fork opens the window, measures, sends its figures back
 * and quits. Inside the fork, the page polls for orders over the bridge, carries them out one
 * request at a time and reports the durations. A last figure shows how long small requests wait
 * while a large download runs.
 */
import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { createWriteStream } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { Agent, createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { devNull, tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { ok } from 'corvane-err-utils';
import { ApiGatewayHttpClient, setHttpFetch } from 'corvane-httpclient';
import type { RequestKey } from 'corvane-interface';
import { BridgeFragment, BridgeModule, createBridgeStartScript } from 'desktop-bridge';
import { desktopBridgeConfig } from '#common/bridge/index.ts';
import { startHost } from '../src/main/host/index.ts';
import { requestGzipDownloadStream } from '../src/main/service/downloadFile/requestGzipDownloadStream.ts';
import { DesktopWebMailServerHttpClient, nodeFetch } from '../src/main/service/httpClient/index.ts';
import {
  createRequestClientFragment,
  createServiceRequestClient,
} from '../src/main/service/requestClient/index.ts';
import { startDisplay } from '../tests/e2e/support/startDisplay.ts';
import { atMost, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'A request from a page to the mail service and back';

/** Plays the service; the client is measured in a process of its own, which ends with its windows. */
export async function run(): Promise<Figure[]> {
  const service = createServer((requested, response) => {
    // The page has another origin than the service, so its fetch couldn't read a response without
    // this header.
    response.setHeader('access-control-allow-origin', '*');
    // The end event only comes once the request body has been read, hence resume. A path without
    // an entry gets an empty response.
    requested.resume().on('end', () => {
      if (requested.url === '/file') return Readable.from(filePieces()).pipe(response);
      return response.end(responses[requested.url ?? '']);
    });
  });
  // Port 0 lets the system pick a free port, which is known only after the listening event.
  service.listen(0, '127.0.0.1');
  await once(service, 'listening');
  const url = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
  const display = await startDisplay();
  const userDataPath = await mkdtemp(join(tmpdir(), 'request-path-'));
  // The child starts in this same module and recognises its role by the condition further down.
  const client = fork(import.meta.filename, [url, userDataPath], {
    env: { ...process.env, DISPLAY: display.name },
  });
  // A client that ends before it reports would leave the message pending forever, so its exit
  // rejects the race. The normal exit later rejects that promise too, but the race has already
  // settled and handles it.
  const [figures] = await Promise.race([once(client, 'message'), failureOf(client)]);
  // The display and the user data must outlive the client that uses them.
  await once(client, 'exit');
  await display.stop();
  await rm(userDataPath, { recursive: true, maxRetries: 5 });
  service.close().closeAllConnections();
  return figures;
}

const line = '<p class="text">Dear colleagues, the minutes of the meeting are below.</p>\n';
/**
 * The line has 75 characters, and repeat cuts 66,666.67 down to 66,666, which makes 4,999,950
 * characters.
 */
const largeMail = { mailId: '1', encSummary: 'Minutes', body: line.repeat(5e6 / line.length) };
const responses: Record<string, Buffer> = {
  '/ajax/mail/queryListIds.txt': Buffer.from('{"status":0,"total":1,"dataList":[{"id":"1"}]}'),
  '/ajax/mail/loadMail.txt': Buffer.from(JSON.stringify({ status: 0, data: largeMail })),
};

/** Written at once, 100 MB would hold up the service, and the requests beside the download. */
function* filePieces() {
  // One buffer is yielded 1000 times, so the 100 MB never lie in memory as a whole.
  const piece = Buffer.alloc(100_000);
  for (let sent = 0; sent < 100e6; sent += piece.length) yield piece;
}

/**
 * Can only reject, which is why it serves as the losing side of a race.
 */
async function failureOf(client: ChildProcess): Promise<never> {
  const [code] = await once(client, 'exit');
  throw new Error(`The client ended with ${code}`);
}

// Only a forked process has process.send, and the path check keeps a mere import from measuring.
// The block awaits before the rest of the module is evaluated, so from below it may use function
// declarations, but no constants or classes.
if (process.send && process.argv[1] === import.meta.filename) {
  const [serviceUrl = '', userDataPath = ''] = process.argv.slice(2);
  const page = await openPage(serviceUrl, userDataPath);
  // The figures have to go out before close, which quits the application.
  process.send(await measure(serviceUrl, page));
  await page.close();
}

interface Page {
  /** Sends requests of a key through the whole client and tells how long each took. */
  send(key: RequestKey, count: number): Promise<number[]>;
  /** Lets the page fetch the same by itself. */
  fetch(url: string, count: number): Promise<number[]>;
  close(): Promise<void>;
}

async function measure(serviceUrl: string, page: Page): Promise<Figure[]> {
  // Keeps the connection open, so that the plain requests don't pay for a new one each time.
  const agent = new Agent({ keepAlive: true });
  const requestDirectly = async (path: string) => {
    const sent = request(`${serviceUrl}${path}`, { agent, method: 'POST' }).end('mailId=1');
    const [response] = await once(sent, 'response');
    // Parsing is part of the time here, as it is in the page's own fetch.
    return JSON.parse(await text(response));
  };
  const figures: Figure[] = [];
  for (const [figure, key, path, count] of [
    ['small response', 'MailQueryListIds', '/ajax/mail/queryListIds.txt', 1000],
    ['5 MB response', 'MailLoadMail', '/ajax/mail/loadMail.txt', 40],
  ] as const) {
    // A warm-up whose times are dropped: 250 small requests or 10 large ones.
    await page.send(key, count / 4);
    const time = median(await page.send(key, count));
    const plain = median(await timesOf(count, () => requestDirectly(path)));
    const fetched = median(await page.fetch(`${serviceUrl}${path}`, count)).toFixed(1);
    const value = `${time.toFixed(1)} ms, plain HTTP from Node ${plain.toFixed(1)} ms, from the page ${fetched} ms`;
    // Large responses are judged by ratio, small ones by difference: with 20 ms of plain HTTP a
    // large one may take 30 ms, and with 1 ms a small one may take 4 ms.
    const aim =
      key === 'MailLoadMail'
        ? atMost(time / plain, 1.5, 'times')
        : atMost(time - plain, 3, 'ms more');
    figures.push({ figure, value, aim });
  }

  let isDownloading = true;
  const download = requestGzipDownloadStream(new URL('/file', serviceUrl), { timeoutMs: 60_000 })
    .then(({ data }) => pipeline(data, createWriteStream(devNull)))
    .finally(() => {
      isDownloading = false;
    });
  const waits: number[] = [];
  // The flag is still true at the first check, so at least one request is sent and Math.max below
  // has a number to work with.
  while (isDownloading) waits.push(...(await page.send('MailQueryListIds', 1)));
  await download;
  figures.push({
    figure: 'longest wait while the main process downloads 100 MB',
    value: `${Math.max(...waits).toFixed(1)} ms in ${waits.length} requests`,
    aim: atMost(Math.max(...waits), 50, 'ms'),
  });
  agent.destroy();
  return figures;
}

/** Opens a window on the whole client. */
async function openPage(serviceUrl: string, userDataPath: string): Promise<Page> {
  const host = await startHost({
    applicationPath: join(import.meta.dirname, '..'),
    applicationId: 'request-path',
    applicationName: 'Request path',
    version: '1.0.0',
    arguments: [],
    userDataPath,
  });
  // Serves the page from memory. The script is the source text of requestFromPage, so that
  // function can use page globals and its own variables, but nothing else from this module.
  host
    .session()
    .handleScheme('bench', ({ url }) =>
      url.endsWith('.js')
        ? { body: `(${requestFromPage})()`, contentType: 'text/javascript' }
        : { body: '<!doctype html><script src="/page.js"></script>', contentType: 'text/html' },
    );

  const bridge = new BridgeModule(desktopBridgeConfig.channels);
  const requestClient = createRequestClient(serviceUrl);
  // Whatever account is asked for, the answer is the same client.
  const getAccountInstance = async () => ok({ requestClient });
  bridge.registerFragment(
    createRequestClientFragment({ getAccountInstance, transfers: host.transfers }),
  );
  // These two promises hand work to the page and results back. The page's call to next stays open
  // until sendOrder resolves the order, and its call to report settles the promise that sendOrder
  // returned.
  let order = Promise.withResolvers<Order>();
  let report = Promise.withResolvers<number[]>();
  bridge.registerFragment(
    new BridgeFragment<OrdersContract>('orders', {
      next: () => order.promise,
      report(_event, times) {
        // Renewed before the page asks again; otherwise it would receive the finished order a
        // second time.
        order = Promise.withResolvers();
        report.resolve(times);
      },
    }),
  );
  const window = await host.createWindow({
    width: 400,
    height: 300,
    title: 'Request path',
    startScript: createBridgeStartScript(desktopBridgeConfig),
  });
  // Connected before loading, because the page's script calls the bridge as soon as it runs.
  bridge.connectPage(window);
  await window.loadUrl('bench://page.html');

  // Takes one order at a time. A second call before the report would replace the first caller's
  // promise, which would then never settle, and its own order would be ignored.
  const sendOrder = (next: Order) => {
    report = Promise.withResolvers();
    order.resolve(next);
    return report.promise;
  };
  return {
    send: (apiKey, count) =>
      sendOrder({ count, call: { accountId: 'a', apiKey, param: { mailId: '1' } } }),
    fetch: (url, count) => sendOrder({ count, url }),
    close: () => host.app.quit(),
  };
}

/**
 * Holds either a call for the bridge or a URL to fetch; with both, the page takes the URL.
 */
interface Order {
  count: number;
  call?: object;
  url?: string;
}

interface OrdersContract {
  methods: { next(): Order; report(times: number[]): void };
  events: Record<never, never>;
}

function createRequestClient(serviceUrl: string) {
  // Set before the clients are created and used.
  setHttpFetch(nodeFetch);
  // A fixed token serves for both getting and refreshing, so no sign-in takes part in the times.
  const getToken = async () => ok('token');
  const accessTokenManager = { getAccessToken: getToken, refreshAccessToken: getToken };
  const settings = { apiPrefix: serviceUrl, accessTokenManager, enableTraceId: true };
  const session = { setCookie: async () => undefined };
  return createServiceRequestClient({
    webMailServerHttpClient: new DesktopWebMailServerHttpClient({ ...settings, session }),
    apiGatewayHttpClient: new ApiGatewayHttpClient(settings),
    accessTokenManager,
    apiOrigin: serviceUrl,
    userAgent: 'bench',
  });
}

/** Runs in the page, as text. */
async function requestFromPage() {
  const { NorVo } = globalThis as unknown as {
    NorVo: { invoke(namespace: string, method: string, args: unknown[]): Promise<unknown> };
  };
  // Runs until the window goes away, waiting in next between orders.
  for (;;) {
    const { count, call, url } = (await NorVo.invoke('orders', 'next', [])) as Order;
    const times: number[] = [];
    while (times.length < count) {
      const start = performance.now();
      if (url) await (await fetch(url, { method: 'POST' })).json();
      else await NorVo.invoke('requestClient', 'request', [call]);
      times.push(performance.now() - start);
    }
    await NorVo.invoke('orders', 'report', [times]);
  }
}

async function timesOf(count: number, call: () => Promise<unknown>): Promise<number[]> {
  const times: number[] = [];
  // Each call starts after the one before has finished, as in the page's loop, so the two series
  // can be compared.
  while (times.length < count) {
    const start = performance.now();
    await call();
    times.push(performance.now() - start);
  }
  return times;
}
