/*
 * Tests the rules of the offline cache one by one, with stubs and small numbers in place of an
 * account. Tables cover which mail may be cleaned up and how much disk space must stay free. The
 * other tests drive the settings service, the range tasks and the periodic pass through failures,
 * concurrent calls and disposal.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { OfflineCacheSettings } from '#common/bridge/offlineCacheSettings.ts';
import { createOfflineStorageWorkScheduler } from '../scheduler/index.ts';
import type { StorageMailHead } from '../storage/mailDb/index.ts';
import { isEligibleForCleanup, millisecondsPerDay } from './cacheRange.ts';
import { createOfflineCacheRangeTasks } from './createOfflineCacheRangeTasks.ts';
import { createOfflineCacheSettingsService } from './createOfflineCacheSettingsService.ts';
import { hasRoomForCache } from './hasRoomForCache.ts';
import { startPeriodicReconciliation } from './startPeriodicReconciliation.ts';

const settings: OfflineCacheSettings = {
  folderIds: ['2'],
  timeRange: 7,
  attachmentPolicy: { mode: 'none' },
};
const failure = err({ code: 'X', reason: '' });

it.each<[Partial<StorageMailHead>, boolean]>([
  [{}, true],
  [{ date: 0 }, false],
  [{ date: 0, folderId: '101' }, true],
  [{ date: Number.NaN, folderId: '101' }, false],
  [{ folderId: '5' }, false],
  [{ folderId: '8' }, false],
  [{ isTimingSend: '1' }, false],
  [{ extData: '{' }, false],
  [{ extData: '{"x-tervix-smime-attachment-crypto":""}' }, false],
  [{ extendHeaders: '{"x-tervix-p2p-encryption":"1"}' }, false],
  [{ extendHeaders: '{"x-tervix-confidentiality-identity":""}' }, false],
  [{ confidentialityForSave: '{}' }, false],
])('may clean up a mail just out of range with %o: %s', (changes, isEligible) => {
  const empty = { extData: null, extendHeaders: null, confidentialityForSave: null };
  // With a range of 7 days and 7 days as the current time, the cutoff is 0. A date of -1 is just
  // out of range and 0 is still within it. Folder 101 isn't among the selected folders, so there a
  // date of 0 doesn't protect the mail.
  const row = { ...empty, folderId: '2', date: -1, ...changes } as StorageMailHead;
  expect(isEligibleForCleanup(row, settings, 7 * millisecondsPerDay)).toBe(isEligible);
});

it.each([
  [3000, 100_000, 'allMail', true],
  [2000, 100_000, 'allMail', false],
  [2000, 30_000, 'allMail', true],
  [1000, 30_000, 'allMail', false],
  [300, 100_000, 'recentMail', true],
  [100, 100_000, 'recentMail', false],
  // Some network drives don't tell their size.
  [0, 0, 'allMail', true],
] as const)('with %d MB free of %d, has room for %s: %s', async (free, size, extent, hasRoom) => {
  // Blocks of 1 MiB let the table count in megabytes. Of 100,000, the 5% share is 5000, so the
  // fixed 2048 applies: 3000 is enough and 2000 is not. Of 30,000, the share is 1500, so 2000 is
  // enough. A size of 0 requires 0.
  const volume = { bavail: free, blocks: size, bsize: 1024 ** 2 };
  expect(await hasRoomForCache('/', extent, async () => volume)).toBe(hasRoom);
});

it('recovers from an unreadable store, and saves nothing for a released account', async () => {
  let isActive = true;
  const store = {
    load: vi.fn(async (): Promise<EitherResult<OfflineCacheSettings>> => failure),
    replace: vi.fn(async (saved: OfflineCacheSettings) => ok(saved)),
  };
  // The first read fails during creation, yet the service is created and keeps the error as its
  // current value.
  const service = await createOfflineCacheSettingsService({
    store,
    isActive: () => isActive,
    getFolders: async () => ok([]),
  });
  const listener = vi.fn();
  service.policy.subscribe(listener);
  expect(await service.load()).toEqual(failure);
  // The replacement enters the queue first, so the load waits behind it and finds the published
  // settings. It doesn't read the store, which would still fail.
  const [, loaded] = await Promise.all([service.replace(settings), service.load()]);
  expect(loaded).toEqual(ok({ settings, folders: [] }));
  // The failed load must not have notified the listener, and the second load published nothing
  // new.
  expect(listener).toHaveBeenCalledTimes(1);

  isActive = false;
  expect((await service.replace(settings)).value?.code).toMatch(/account_released/);
  // The count stays at 1, so the released account's settings didn't reach the store.
  expect(store.replace).toHaveBeenCalledTimes(1);
});

it('shares a running range task, and resumes a failed one where it stopped', async () => {
  let oldestDate = 100;
  let failAt = 80;
  const ranges = createOfflineCacheRangeTasks({
    scheduler: createOfflineStorageWorkScheduler({
      onListenerError: vi.fn(),
      hasRoom: async () => true,
    }),
    serialKey: 'account',
    getTarget: (folderId) => ({ folderId, cutoffAt: 0 }),
    getCacheState: () => ok({ hasMore: true, oldestDate }),
    // Each page goes 10 further back, from 100 to 90 and 80, where the failure stops it.
    async cacheNextPage() {
      if (oldestDate === failAt) return failure;
      oldestDate -= 10;
      return ok({ hasMore: true, oldestDate });
    },
  });
  const codeOf = async (task: ReturnType<typeof ranges.retry>) => (await task).value?.code;
  const first = ranges.start({ folderId: '2', cutoffAt: 55 });
  // The same range returns the same promise, while another cutoff for the busy folder is refused.
  expect(ranges.start({ folderId: '2', cutoffAt: 55 })).toBe(first);
  expect(await codeOf(ranges.start({ folderId: '2', cutoffAt: 5 }))).toMatch(/already-running/);
  expect(await first).toEqual(failure);
  expect(ranges.tasks.getValue().get('2')).toMatchObject({ status: 'failed', oldestDate: 80 });

  failAt = -1;
  expect(await ranges.retry('2')).toEqual(ok());
  // The retry goes on from 80 with the earlier cutoff of 55. It passes 70 and 60 and ends at 50,
  // the first date beyond the cutoff.
  expect(oldestDate).toBe(50);
  expect(await codeOf(ranges.retry('2'))).toMatch(/not-failed/);

  void ranges.start({ folderId: '2', cutoffAt: 5 });
  await ranges.dispose();
  // Disposal cancels the task before it takes another page, so the date is still 50.
  expect(ranges.tasks.getValue().get('2')).toMatchObject({ status: 'cancelled', oldestDate: 50 });
  expect(await codeOf(ranges.retry('2'))).toMatch(/disposed/);
});

it('runs a pass every 24 hours by the clock, also across sleeps', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const hour = 3_600_000;
  const runPass = vi.fn();
  const subscribeResume = vi.fn((_listener: () => void) => vi.fn());
  const periodic = startPeriodicReconciliation(
    { reconcileIntervalMs: 24 * hour, subscribeResume },
    runPass,
  );
  // Moving the clock doesn't fire timers, much like a computer that sleeps. The captured listener
  // then reports the resume.
  function sleep(hours: number) {
    vi.setSystemTime(Date.now() + hours * hour);
    subscribeResume.mock.calls[0]?.[0]();
  }
  sleep(10);
  // Ten hours asleep and 14 awake make 24, so the pass is due at the last millisecond and not
  // before.
  vi.advanceTimersByTime(14 * hour - 1);
  expect(runPass).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  sleep(30);
  // Thirty hours asleep bring one overdue pass. The next is due 24 hours after that pass, not
  // after the time that was missed.
  expect(runPass).toHaveBeenCalledTimes(2);
  expect(periodic.getNextReconcileAt()).toBe(Date.now() + 24 * hour);
  periodic.dispose();
  expect(vi.getTimerCount()).toBe(0);
});
