import { onTestFinished } from 'vitest';
import { bridgeStartupDeps } from '../../../src/renderer/mainWindow/sdk/bridgeStartupDeps.ts';
import { createInitAccount } from '../../../src/renderer/mainWindow/sdk/createInitAccount.ts';
import { observeRequests } from '../common/observeRequests.ts';
import { sampleEmail } from '../common/sampleAccounts.ts';
import { unwrap } from '../common/unwrap.ts';

/**
 * Builds an account's SDK as the main window does, with the page's parser, uploads and IndexedDB.
 * It needs `connectTestBackend` first. A second call is the same page after a reload.
 */
export async function connectPageSdk(email: string = sampleEmail) {
  const { requestClient, ...traffic } = observeRequests(
    bridgeStartupDeps.createRequestClient(email),
  );
  const initAccount = createInitAccount({
    ...bridgeStartupDeps,
    createRequestClient: () => requestClient,
  });
  const { sdkInstance: sdk, dispose } = unwrap(await initAccount(email));
  onTestFinished(async () => {
    dispose();
    await (await sdk.deps.getDraftStorage()).clear();
    await (await sdk.deps.getEventBackupStorage()).clear();
  });
  return { ...traffic, sdk };
}
