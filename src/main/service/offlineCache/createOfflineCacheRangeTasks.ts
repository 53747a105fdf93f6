/*
 * Runs at most one loading task per folder and publishes the latest state of each in an observable
 * map. A task alternates between checking how far the cache reaches and scheduling a step that
 * loads the next page. It ends when the date is reached, no mail is left, a step fails or it is
 * cancelled. Finished tasks stay in the map, which is where a retry finds its cutoff.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { observable, type ReadonlyObservable } from 'corvane-utils';
import type { RangeTask } from '#common/bridge/offlineCacheDebug.ts';
import type { FolderCacheProgress } from '../mailCache/index.ts';
import {
  type BackgroundWorkScheduler,
  offlineStorageWriteScope,
  runStep,
  workCancelledError,
} from '../scheduler/index.ts';

export interface RangeTarget {
  folderId: string;
  cutoffAt: number;
}

type Completion = Promise<EitherResult<undefined>>;

const rangeError = (name: string, reason: string) =>
  Promise.resolve(err({ code: `offline-cache-range:${name}`, reason }));
const disposedError = () => rangeError('disposed', 'The account range tasks have been disposed');

/** Loads the older mail of folders, a page per step, until the cache reaches a date. */
export function createOfflineCacheRangeTasks({
  getCacheState,
  cacheNextPage,
  getTarget,
  scheduler,
  serialKey,
}: {
  getCacheState(folderId: string): EitherResult<FolderCacheProgress>;
  cacheNextPage(folderId: string): Promise<EitherResult<FolderCacheProgress>>;
  /** What the settings want now. A task stops early when that has become less. */
  getTarget(folderId: string): RangeTarget | undefined;
  scheduler: BackgroundWorkScheduler;
  serialKey: string;
}) {
  const records = observable<ReadonlyMap<string, RangeTask>>(new Map());
  const running = new Map<string, { cutoffAt: number; completion: Completion; cancel(): void }>();
  let disposal: Promise<unknown> | undefined;

  // Sets a new map instead of changing the current one, so a reader that holds an earlier value
  // keeps it unchanged.
  const record = (task: RangeTask) =>
    records.setValue(new Map(records.getValue()).set(task.folderId, task));

  async function loadPages(task: Omit<RangeTask, 'status'>, signal: AbortSignal): Completion {
    const { folderId, cutoffAt } = task;
    const step = { scope: offlineStorageWriteScope, serialKey, run: () => cacheNextPage(folderId) };
    let { oldestDate } = task;
    let progress = getCacheState(folderId);
    while (progress.isOk()) {
      oldestDate = progress.value.oldestDate;
      const target = getTarget(folderId);
      // The later cutoff wins: if the task wants 100 but the settings now want 200, an oldest date
      // of 150 is enough. A folder without an oldest date counts as not reached.
      const isReached = (oldestDate ?? Infinity) < Math.max(cutoffAt, target?.cutoffAt ?? cutoffAt);
      if (!progress.value.hasMore || isReached) {
        record({ folderId, cutoffAt, oldestDate, status: 'completed' });
        return ok();
      }
      record({ folderId, cutoffAt, oldestDate, status: 'running' });
      // Without a target, the settings no longer want this folder, and the task ends as cancelled.
      progress = target ? await runStep(scheduler, step, signal) : err(workCancelledError);
    }
    const error = progress.value.code;
    // The distinction matters to retry, which accepts failed tasks but not cancelled ones.
    const status = signal.aborted || error === workCancelledError.code ? 'cancelled' : 'failed';
    record({ folderId, cutoffAt, oldestDate, status, error });
    return progress;
  }

  function run(task: Omit<RangeTask, 'status'>): Completion {
    const { folderId, cutoffAt } = task;
    const controller = new AbortController();
    // The callback of finally runs in a later microtask, so the entry set below is there before it
    // is deleted, even if loadPages ends without waiting.
    const completion = loadPages(task, controller.signal).finally(() => running.delete(folderId));
    running.set(folderId, { cutoffAt, completion, cancel: () => controller.abort() });
    return completion;
  }

  return {
    tasks: records as ReadonlyObservable<ReadonlyMap<string, RangeTask>>,

    start(target: RangeTarget): Completion {
      if (disposal) return disposedError();
      const task = running.get(target.folderId);
      if (!task) return run(target);
      // The same cutoff joins the running task. A different one is refused, and the running task
      // goes on.
      if (task.cutoffAt === target.cutoffAt) return task.completion;
      const reason = 'The folder already has a running task with a different cutoff';
      return rangeError('already-running', reason);
    },

    retry(folderId: string): Completion {
      if (disposal) return disposedError();
      const task = running.get(folderId);
      if (task) return task.completion;
      const last = records.getValue().get(folderId);
      if (last?.status === 'failed') return run(last);
      return rangeError('not-failed', 'Only a failed folder task can be retried');
    },

    dispose(): Promise<unknown> {
      if (disposal) return disposal;
      // Set before the cancelling, so that a start or retry from then on is refused.
      disposal = Promise.allSettled([...running.values()].map(({ completion }) => completion));
      for (const { cancel } of running.values()) cancel();
      return disposal;
    },
  };
}
