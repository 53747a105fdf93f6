/*
 * Measures a large drive upload that goes from a page through the bridge and the main process to a
 * development service. The module plays two parts: measureDriveUpload starts the service and a
 * display and forks this same file, and the forked copy ends up in runClient. There the host opens
 * a window with the bundled page, and the page's report travels over the bridge and then as a
 * process message to the parent. The parent waits for the child to exit, cleans up and turns the
 * report into figures.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ok } from 'corvane-err-utils';
import { ApiGatewayHttpClient } from 'corvane-httpclient';
import { sampleEmail } from 'corvane-testing/node';
import { BridgeFragment, BridgeModule, createBridgeStartScript } from 'desktop-bridge';
import { build } from 'rolldown';
import { desktopBridgeConfig } from '#common/bridge/index.ts';
import { startDevService } from '../../dev-service/index.ts';
import { startHost } from '../../src/main/host/index.ts';
import { DesktopWebMailServerHttpClient } from '../../src/main/service/httpClient/index.ts';
import { createServiceRequestClient } from '../../src/main/service/requestClient/createServiceRequestClient.ts';
import { createRequestClientFragment } from '../../src/main/service/requestClient/index.ts';
import { startDisplay } from '../../tests/e2e/support/startDisplay.ts';
import { atLeast, atMost, type Figure } from '../support/figure.ts';
import type { UploadOrder, UploadReport } from './driveUploadPage.ts';

const size = 1024 ** 3;

/** Runs the service here and the client, a main process with one page, in a process of its own. */
export async function measureDriveUpload(): Promise<Figure[]> {
  const service = await startDevService();
  const display = await startDisplay();
  const userDataPath = await mkdtemp(join(tmpdir(), 'drive-upload-'));
  const { accessToken } = service.control.signIn({ email: sampleEmail });
  const order: UploadOrder = { serviceUrl: service.url, accessToken, email: sampleEmail, size };
  // The child reads these arguments by position: the order as JSON first, then the data directory.
  const client = fork(import.meta.filename, [JSON.stringify(order), userDataPath], {
    env: { ...process.env, DISPLAY: display.name },
  });
  // This text stays if the child ends before it sends anything, and is then thrown below. The cast
  // keeps the union type, since the compiler doesn't see the assignment inside the listener.
  let report = 'The client ended without a report.' as UploadReport | string;
  client.once('message', (message: UploadReport | string) => {
    report = message;
  });
  // Waits for the exit and not just for the message, so the client is gone before its display, its
  // service and its data directory are taken away.
  await once(client, 'exit');
  await Promise.all([display.stop(), service.stop()]);
  await rm(userDataPath, { recursive: true, maxRetries: 5 });
  // A string is an error text. It is thrown after the cleanup, so a failed upload doesn't leave
  // the directory behind.
  if (typeof report === 'string') throw new Error(report);

  const { plainMs, uploadMs, mostBlocksHeld, blocksUnderWayAtCancel, blocksAfterCancel } = report;
  // Bytes / 1000 / ms equals decimal megabytes per second: 1,073,741,824 bytes in 2000 ms give 537
  // MB/s.
  const speed = (ms: number) => `${(size / 1000 / ms).toFixed(0)} MB/s`;
  // The speed is judged relative to plain HTTP on the same machine. If that takes 2 s and the
  // upload 3 s, the ratio is 0.67, above the 0.5 asked for.
  return [
    {
      figure: 'a 1 GB drive upload from a page',
      value: `${speed(uploadMs)}, the same blocks over plain HTTP ${speed(plainMs)}`,
      aim: atLeast(plainMs / uploadMs, 0.5, 'times that speed'),
    },
    {
      figure: 'blocks that the uploader holds at once',
      value: `${mostBlocksHeld}`,
      aim: atMost(mostBlocksHeld, 3, 'blocks'),
    },
    {
      figure: 'blocks started after cancelling',
      value: `${blocksAfterCancel}, with ${blocksUnderWayAtCancel} under way side by side`,
      aim: atMost(blocksAfterCancel, 0, 'blocks'),
    },
  ];
}

// process.send exists just in a process started with a message channel. The path check also keeps
// runClient from starting when such a process merely imports this module.
if (process.send && process.argv[1] === import.meta.filename) {
  const [order = '', userDataPath = ''] = process.argv.slice(2);
  await runClient(JSON.parse(order), userDataPath);
}

async function runClient(order: UploadOrder, userDataPath: string): Promise<void> {
  const input = join(import.meta.dirname, 'driveUploadPage.ts');
  const { output } = await build({ input, platform: 'browser', write: false });
  const host = await startHost({
    applicationPath: join(import.meta.dirname, '../..'),
    applicationId: 'drive-upload',
    applicationName: 'Drive upload',
    version: '1.0.0',
    arguments: [],
    userDataPath,
  });
  const html = '<!doctype html><script type="module" src="/page.js"></script>';
  // Serves the page from memory: addresses that end in .js get the bundle, others the HTML that
  // loads it. It must be registered before loadUrl.
  host
    .session()
    .handleScheme('bench', ({ url }) =>
      url.endsWith('.js')
        ? { body: output[0].code, contentType: 'text/javascript' }
        : { body: html, contentType: 'text/html' },
    );

  const bridge = new BridgeModule(desktopBridgeConfig.channels);
  const requestClient = createRequestClient(order);
  bridge.registerFragment(
    createRequestClientFragment({
      // Gives the same client whichever account is asked for, as there is just one here.
      getAccountInstance: async () => ok({ requestClient }),
      transfers: host.transfers,
    }),
  );
  // Settles with the first outcome that the page reports, be it figures or an error text.
  const report = Promise.withResolvers<UploadReport | string>();
  bridge.registerFragment(
    new BridgeFragment<ReportContract>('bench', {
      report: (_event, outcome) => report.resolve(outcome),
    }),
  );
  const window = await host.createWindow({
    width: 400,
    height: 300,
    title: 'Drive upload',
    startScript: createBridgeStartScript(desktopBridgeConfig),
  });
  // The bridge is connected before the page loads, because the page's script starts uploading as
  // soon as it runs.
  bridge.connectPage(window);
  // The order travels in the query string, where the page's script reads it.
  await window.loadUrl(
    `bench://page.html?${new URLSearchParams({ order: JSON.stringify(order) })}`,
  );
  process.send?.(await report.promise);
  await host.app.quit();
}

interface ReportContract {
  methods: { report(outcome: UploadReport | string): void };
  events: Record<never, never>;
}

/**
 * Builds the main process's request client on the one token of the order; asking for a token and
 * refreshing it give the same answer.
 */
function createRequestClient({ serviceUrl, accessToken }: UploadOrder) {
  const getToken = async () => ok(accessToken);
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
