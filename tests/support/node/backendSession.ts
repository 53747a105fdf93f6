/*
 * Runs one development service and one windowless runtime for a single test, and returns the calls
 * that a page in the browser may make on them. Bridge calls enter through a connected page, while
 * events leave through `push`. The runtime gets the service's URL and certificate once, so a
 * restarted service has to come back at the same address.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { serializeResult } from 'corvane-err-utils';
import type { ContractKey, RequestRecord } from 'corvane-request-routes';
import { type TestPstFolders, writeTestPst } from 'pst-file-writer/testing';
import { type DevServiceControl, startDevService } from '../../../dev-service/index.ts';
import { connectPage } from './openPage.ts';
import { connectTestClient } from './startTestClient.ts';
import { startTestRuntime } from './startTestRuntime.ts';

export type BackendSession = Awaited<ReturnType<typeof startBackendSession>>;

/** What one test in Chromium talks to: a new service and a main process without windows. */
export async function startBackendSession(
  push: (namespace: string, eventName: string, ...args: unknown[]) => void,
) {
  const dataDirectory = await mkdtemp(join(tmpdir(), 'corvane-service-'));
  let service = await startDevService({ dataDirectory });
  let isServiceRunning = true;
  const { url, certificateFile } = service;
  const runtime = await startTestRuntime({
    url,
    certificateFile,
    // A getter, because `startService` replaces `service`: a sign-in after a restart has to reach
    // the control of the new instance, not of the stopped one.
    get control() {
      return service.control;
    },
  });
  const page = connectPage(runtime.bridge, push);

  async function stopService() {
    // The flag makes a second call harmless, so `stop` also works after a test has stopped the
    // service itself.
    if (isServiceRunning) await service.stop();
    isServiceRunning = false;
  }

  return {
    invoke: page.invoke,
    subscribe: page.subscribe,
    getServiceUrl: () => url,
    getUserRootPath: () => runtime.userRootPath,
    signIn: async (email: string) => void (await runtime.signIn(email)),
    control: (name: keyof DevServiceControl, parameters: never) =>
      service.control[name](parameters),
    stopService,
    writePstFile: (name: string, folders: TestPstFolders) =>
      writeTestPst(join(runtime.userRootPath, name), folders),
    async requestAs(email: string, key: ContractKey, parameters: RequestRecord) {
      const { client, dispose } = connectTestClient(service, email);
      const result = await client.request(key, parameters as never);
      dispose();
      return serializeResult<unknown>(result);
    },
    async startService() {
      // The old directory and port bring back the same data at the URL that the runtime already
      // holds.
      service = await startDevService({ dataDirectory, port: Number(new URL(url).port) });
      isServiceRunning = true;
    },
    async stop() {
      // The runtime ends while its service still answers, and the directory goes last, when
      // neither uses it any more.
      await runtime.stop();
      await stopService();
      await rm(dataDirectory, { recursive: true, maxRetries: 10 });
    },
  };
}
