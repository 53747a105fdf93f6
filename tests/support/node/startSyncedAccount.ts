import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { GlobalEvents } from 'corvane-core-sdk/events';
import type { EncodedListQuery, RequestClient, RequestParameters } from 'corvane-request-routes';
import { startDevService } from '../../../dev-service/index.ts';
import {
  type DispatchedEvent,
  MainToRendererPushEventDispatcherEventName,
} from '../../../src/common/bridge/eventDispatcher.ts';
import { getAccountInstance } from '../../../src/main/service/accountInstance/index.ts';
import type { CacheExtent } from '../../../src/main/service/offlineCache/index.ts';
import {
  getAccountDatabasePaths,
  resolveRegisteredAccountRoot,
} from '../../../src/main/service/storage/index.ts';
import { sampleEmail } from '../common/sampleAccounts.ts';
import { unwrap } from '../common/unwrap.ts';
import { openPage } from './openPage.ts';
import { connectTestClient } from './startTestClient.ts';
import { startTestRuntime } from './startTestRuntime.ts';

export type SyncedAccount = Awaited<ReturnType<typeof startSyncedAccount>>;

/** Lists mail through a request client, waiting for a complete page. */
export async function listMail(
  client: RequestClient,
  query: EncodedListQuery,
  page: Partial<RequestParameters<'MailQueryMailList'>> = {},
) {
  const defaults = { query: JSON.stringify(query), offset: 0, length: 50, waitForComplete: true };
  return unwrap(await client.request('MailQueryMailList', { ...defaults, ...page }));
}

/** The sample account in the real runtime, synchronised with its own development service. */
export async function startSyncedAccount({ mails }: { mails?: number } = {}) {
  const email = sampleEmail;
  const folder = await mkdtemp(join(tmpdir(), 'corvane-synced-'));
  const userRootPath = join(folder, 'client');
  const dataDirectory = join(folder, 'service');
  let service = await startDevService({ mails, dataDirectory });
  const remote = connectTestClient(service, email);
  const dispatched: DispatchedEvent[] = [];
  const running = { service: true, client: true };
  const cacheRoom = new Set<CacheExtent>(['recentMail', 'allMail']);

  async function startRuntime() {
    const started = await startTestRuntime(service, { userRootPath, cacheRoom });
    const dispatcher = openPage(started.bridge).mainToRendererEventDispatcher;
    dispatcher.on(MainToRendererPushEventDispatcherEventName, (_push, event) =>
      dispatched.push(event),
    );
    running.client = true;
    return started;
  }

  let runtime = await startRuntime();
  let instance = await runtime.signIn(email);
  unwrap(await instance.refreshOfflineModeGray());
  await instance.sync.catchUp();
  const accountRootPath = unwrap(await resolveRegisteredAccountRoot(runtime.stores, email));

  async function stopClient() {
    if (running.client) await runtime.stop();
    running.client = false;
  }

  async function stopService() {
    if (running.service) await service.stop();
    running.service = false;
  }

  return {
    email,
    get service() {
      return service;
    },
    userRootPath,
    /** What the disk has room for, also after a restart. */
    cacheRoom,
    paths: getAccountDatabasePaths(accountRootPath),
    /** The same mailbox on another device: its requests go straight to the service. */
    remote: remote.client,
    /** The account's request client, across restarts. */
    client: {
      request: (key, parameters) => instance.requestClient.request(key, parameters),
    } satisfies RequestClient as RequestClient,
    get runtime() {
      return runtime;
    },
    get instance() {
      return instance;
    },

    /** The payloads of one event that the pages have received so far. */
    eventsOf: <Name extends keyof GlobalEvents>(name: Name) =>
      dispatched
        .filter(({ eventName }) => eventName === name)
        .map(({ event }) => event as GlobalEvents[Name]),

    stopClient,
    stopService,
    /** Brings a stopped service back, at the same URL. */
    async startService() {
      service = await startDevService({ dataDirectory, port: Number(new URL(service.url).port) });
      running.service = true;
    },
    /** Stops the client if it is running, and starts it again with its stored login. */
    async restartClient() {
      await stopClient();
      runtime = await startRuntime();
      await runtime.restoreAccounts([email]);
      instance = unwrap(await getAccountInstance(runtime.accounts, email));
    },

    async [Symbol.asyncDispose]() {
      remote.dispose();
      await stopClient();
      await stopService();
      await rm(folder, { recursive: true, force: true, maxRetries: 10 });
    },
  };
}
