import {
  type CoreSdkHostDeps,
  createCoreSdkInstance,
  type GlobalData,
  type GlobalEventName,
  type GlobalEvents,
  getExternalAttachmentWithHtmlTransformer,
} from 'corvane-core-sdk';
import { type DevService, startDevService } from '../../../dev-service/index.ts';
import { createMemoryDraftStorage } from '../common/createMemoryDraftStorage.ts';
import { observeRequests } from '../common/observeRequests.ts';
import { sampleEmail } from '../common/sampleAccounts.ts';
import { unwrap } from '../common/unwrap.ts';
import { connectTestClient } from './startTestClient.ts';

interface TestSdkOptions {
  /** Replaces page services. By default, parsing HTML and uploading throw: they need a browser. */
  host?: Partial<CoreSdkHostDeps>;
  /** Changes the service's start-up data before the SDK is initialised with it. */
  editGlobalData?: (globalData: GlobalData) => GlobalData;
}

export type TestSdk = Awaited<ReturnType<typeof startTestSdk>>;

/** Starts the development service and returns the initialised SDK of its sample account. */
export async function startTestSdk(options: TestSdkOptions = {}) {
  const service = await startDevService();
  const { dispose, ...account } = await connectTestSdk(service, sampleEmail, options);
  async function stop() {
    dispose();
    await service.stop();
  }
  return { ...account, service, stop, [Symbol.asyncDispose]: stop };
}

/** Builds an SDK against a running service: a second account, or the same one after a reload. */
export async function connectTestSdk(
  service: DevService,
  email: string,
  { host, editGlobalData = (data) => data }: TestSdkOptions = {},
) {
  const { client, accessTokenManager, dispose } = connectTestClient(service, email);
  const { requestClient, ...traffic } = observeRequests(host?.requestClient ?? client);
  const htmlParser = host?.htmlParser ?? {
    parse: needsBrowser,
    parseQuotedMail: needsBrowser,
  };
  const sdk = createCoreSdkInstance({
    apiOrigin: service.url,
    accessTokenManager,
    htmlParser,
    getDraftStorage: createMemoryDraftStorage,
    getEventBackupStorage: createMemoryDraftStorage,
    getFormBackupStorage: createMemoryDraftStorage,
    createUploadFileToTemporaryStorageFn: () => needsBrowser,
    resolveWebMailServerReferenceMailIdsInBody: needsBrowser,
    ...getExternalAttachmentWithHtmlTransformer({ transformerOfApps: new Map(), htmlParser }),
    ...host,
    requestClient,
  });
  const globalData = await fetchGlobalData(
    service,
    unwrap(await accessTokenManager.getAccessToken()),
  );
  const { cleanup, applyFreshGlobalData } = sdk.init({ globalData: editGlobalData(globalData) });

  return {
    ...traffic,
    sdk,
    deps: sdk.deps,
    email,
    /** Reaches the service without the SDK noticing, as another device would. */
    client,
    globalData,
    applyFreshGlobalData,
    /** Returns an array that fills with the payloads of an event. */
    collectEvents<Name extends GlobalEventName>(name: Name) {
      const payloads: GlobalEvents[Name][] = [];
      sdk.eventBus.on(name, (payload) => payloads.push(payload));
      return payloads;
    },
    dispose() {
      cleanup();
      dispose();
    },
  };
}

async function fetchGlobalData(service: DevService, accessToken: string): Promise<GlobalData> {
  const response = await fetch(`${service.url}/corvane/getStartupInfo`, {
    headers: { authorization: `Bearer ${accessToken}` },
  });
  const script = await response.text();
  return JSON.parse(script.slice(script.indexOf('{'), script.lastIndexOf('}') + 1));
}

function needsBrowser(): never {
  throw new Error('This needs a browser: pass your own in `host`, or test it in Chromium.');
}
