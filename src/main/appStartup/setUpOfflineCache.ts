import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { getAccountInstance } from '../service/accountInstance/index.ts';
import { createOfflineCacheDebugFragment } from '../service/offlineCache/index.ts';
import { isInDevEnv } from '../utils/environment.ts';
import type { Services } from './services.ts';

/** Background work would compete with the first mail list. */
const startDelayMs = 3000;

export function setUpOfflineCache({ scheduler, accounts, bridge, events }: Services): void {
  void scheduler.runWithBackgroundWorkSuspended(async () => {
    await once(events, 'started');
    await wait(startDelayMs, undefined, { ref: false });
    // Short-lived objects of the background work would otherwise double the heap. Not earlier,
    // because each garbage collection delays the start.
    setFlagsFromString('--optimize-for-size');
  });
  if (!isInDevEnv) return;
  bridge.registerFragment(
    createOfflineCacheDebugFragment({
      scheduler,
      listAccountIds: () => accounts.listAccountInfos().map(({ accountId }) => accountId),
      getInstance: (accountId) => getAccountInstance(accounts, accountId),
    }),
  );
}
