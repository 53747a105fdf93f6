/*
 * Runs the offline cache twice on the same account and times both runs: first without a limit of
 * age, which fetches the bodies, then with a range of 30, which removes those outside it. The
 * second run depends on the first for something to remove. It changes the mail.db below
 * `userRootPath`, so a caller that still needs the bodies must keep a copy.
 */
import { sampleEmail, startTestRuntime, unwrap } from 'corvane-testing/node';
import { getAccountInstance } from '../../src/main/service/accountInstance/index.ts';
import { defaultOfflineCacheSettings } from '../../src/main/service/offlineCache/settingsStore.ts';
import type { Figure } from '../support/figure.ts';
import type { startServiceProcess } from './startServiceProcess.ts';
import { longestDelay, watchEventLoop } from './watchEventLoop.ts';

/** Fetches every body of the inbox, and then cleans up all but the last month. */
export async function measureOfflineCache(
  service: Awaited<ReturnType<typeof startServiceProcess>>,
  userRootPath: string,
): Promise<Figure[]> {
  const runtime = await startTestRuntime(service, { userRootPath });
  try {
    await runtime.restoreAccounts([sampleEmail]);
    const account = unwrap(await getAccountInstance(runtime.accounts, sampleEmail));
    unwrap(await account.refreshOfflineModeGray());
    const { offlineCache } = account;
    const settings = await offlineCache.getSettings();
    if (!settings) throw new Error('The offline cache is off.');

    // Shared by both runs and never lowered.
    let removed = 0;
    // The settings are stored before the run starts, so that it works with the given range. The
    // time lasts until `offlineCache.run` has finished.
    const runWith = (timeRange: number | 'all') =>
      watchEventLoop(async () => {
        unwrap(await settings.replace({ ...defaultOfflineCacheSettings, timeRange }));
        runtime.startBackgroundWork();
        // Samples the progress every 100 ms and keeps the largest count, so a missing or reset
        // state doesn't lose it. What is removed after the last sample isn't seen, hence "about"
        // in the figure.
        using _counter = setInterval(async () => {
          removed = Math.max(removed, (await offlineCache.getState())?.cleanup?.removed ?? 0);
        }, 100);
        unwrap(await offlineCache.run());
      });
    const pass = await runWith('all');
    const cleanup = await runWith(30);
    const seconds = ({ totalMs }: typeof pass) => `${(totalMs / 1000).toFixed(0)} s`;
    return [
      { figure: 'offline pass over all mail', value: seconds(pass) },
      longestDelay('in the offline pass', pass),
      { figure: 'offline clean-up', value: `${seconds(cleanup)} for about ${removed} bodies` },
      longestDelay('in the clean-up', cleanup),
    ];
  } finally {
    await runtime.stop();
  }
}
