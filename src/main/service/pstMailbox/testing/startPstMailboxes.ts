/*
 * Starts the imported mailboxes the way the main process does, but on a windowless host and in a
 * temporary directory, for use in tests. Tests act as a page: they call the bridge, and poll the
 * mailbox list until an import reaches the status they wait for. Stopping and cleaning up are
 * registered with the running test, so these helpers only work inside one.
 */
import type { ChildProcess } from 'node:child_process';
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { EventEmitter } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { deserializeResult } from 'corvane-err-utils';
import { createWindowlessHost, openPage, unwrap } from 'corvane-testing/node';
import { BridgeModule } from 'desktop-bridge';
import { type TestPstFolders, writeTestPst } from 'pst-file-writer/testing';
import { expect, onTestFinished } from 'vitest';
import { BridgeChannel } from '#common/bridge/index.ts';
import type { ApplicationEvents } from '../../../appStartup/services.ts';
import { setUpPstMailboxes } from '../../../appStartup/setUpPstMailboxes.ts';
import { createTranslation } from '../../../utils/translation.ts';
import { createPstRequestClient } from '../../requestClient/index.ts';
import { openLocalStores } from '../../storage/index.ts';
import { createPstDataSource } from '../index.ts';

export async function makeTemporaryRoot(): Promise<string> {
  const root = await mkdtemp(join(tmpdir(), 'corvane-pst-'));
  onTestFinished(() => rm(root, { recursive: true, force: true, maxRetries: 10 }));
  return root;
}

/** Calls the listener with each child process that starts during the test. */
export function onChildProcess(listener: (child: ChildProcess, script: string) => void): void {
  function handle(message: unknown) {
    const { process: child } = message as { process: ChildProcess };
    // The channel reports a child when it is created, so this waits until the process really runs.
    // One that fails to start is not passed on.
    child.once('spawn', () => listener(child, child.spawnargs.join(' ')));
  }
  subscribe('child_process', handle);
  onTestFinished(() => void unsubscribe('child_process', handle));
}

/** Runs the main process's imported mailboxes, with their real child processes. */
export async function startPstMailboxes(existingRoot?: string) {
  const root = existingRoot ?? (await makeTemporaryRoot());
  const stores = unwrap(await openLocalStores(root, { getSystemKey: async () => undefined }));
  const { host, system } = createWindowlessHost(root);
  const bridge = new BridgeModule(BridgeChannel);
  const events = new EventEmitter<ApplicationEvents>();
  const pstDataSource = createPstDataSource(stores);
  const mainWindow = { getHostWindow: () => undefined };
  const trackedWork: unknown[] = [];
  // Stands in for the real guard and keeps the promises, so that a test can see what quitting
  // would wait for.
  const quitGuard = {
    trackWork<T>(work: Promise<T>) {
      trackedWork.push(work);
      return work;
    },
  };
  const { t } = createTranslation('en');
  const appStatus = { homepageLoaded: async () => undefined };
  const services = { host, bridge, events, stores, pstDataSource, mainWindow, quitGuard, t };
  setUpPstMailboxes({ ...services, appStatus });
  const page = openPage(bridge).pstDataSource;
  const interrupted: string[] = [];
  // Subscribes before 'started' is emitted, or names sent during startup would be lost.
  page.on('pstImportsInterrupted', (_event, names) => interrupted.push(...names));
  events.emit('started');

  let stopping: Promise<void> | undefined;
  function stop() {
    // Repeated calls share one promise, so a test may stop early and the cleanup below does not
    // quit twice. The stores close only after quitting is done.
    stopping ??= system.quit().then(stores.close);
    return stopping;
  }
  // Vitest runs these callbacks in reverse order, so the stores are closed before the temporary
  // root is deleted.
  onTestFinished(stop);

  const list = async () => unwrap(deserializeResult(await page.getMailboxList()));
  const find = async (id: string) => (await list()).find((entry) => entry.id === id);

  async function waitForStatus(id: string, status: string) {
    await expect.poll(async () => (await find(id))?.status).toBe(status);
    return find(id);
  }

  // Returns as soon as the import is accepted, which lets a test cancel or interrupt it. A string
  // is the path of an existing file; folders are written to Archive.pst, so a second set replaces
  // the first.
  async function startImport(source: TestPstFolders | string, name?: string) {
    const filePath =
      typeof source === 'string' ? source : await writeTestPst(join(root, 'Archive.pst'), source);
    return unwrap(deserializeResult(await page.importMailboxFromPST({ filePath, name }))).accountId;
  }

  return {
    root,
    stores,
    page,
    pstDataSource,
    client: createPstRequestClient(pstDataSource),
    list,
    waitForStatus,
    trackedWork,
    /** The mailboxes whose import the last run has left unfinished, as the page is told. */
    interrupted,
    startImport,
    // Ends only at 'imported'; with any other final status the polling runs into its timeout and
    // fails the test.
    async importMailbox(source: TestPstFolders | string) {
      const accountId = await startImport(source);
      await waitForStatus(accountId, 'imported');
      return accountId;
    },
    stop,
  };
}
