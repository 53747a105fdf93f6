import { type BasicError, type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import { coalesce, createSerialQueue } from 'corvane-utils';
import type {
  BodyGap,
  CacheStepError,
  CacheTarget,
  CoreApiMailClient,
} from '../mailCache/index.ts';
import { offlineStorageWriteScope, runStep, workCancelledError } from '../scheduler/index.ts';
import type { MailPosition } from '../storage/mailDb/index.ts';
import { getCutoffAt, millisecondsPerDay } from './cacheRange.ts';
import { createOfflineCacheRangeTasks, type RangeTarget } from './createOfflineCacheRangeTasks.ts';
import type { GetFolders, OfflineCachePolicySource } from './createOfflineCacheSettingsService.ts';
import type { OfflineCacheDependency } from './offlineCacheDependency.ts';

type Step = Promise<EitherResult<{ nextItemId?: string; failures?: BasicError[] }, CacheStepError>>;

/** More failures in a row are taken for an outage rather than for single bad mails. */
const longestFailureRun = 5;
/** Otherwise every change in the mailbox would repeat the requests for a mail that keeps failing. */
const retryDelayMs = 60 * 60_000;
/** What is cached while the disk is nearly full. */
const recentDays = 7;

export interface OfflineCacheStorage
  extends Pick<
    CoreApiMailClient,
    'getFolderCacheProgress' | 'loadMoreFolder' | 'cacheNextMailBody' | 'bodyGaps'
  > {
  /** Lets the stored files of moved mail follow it. */
  followMoves(): Promise<void>;
  cacheNextMailInlineResources(target: CacheTarget, isDisposed: () => boolean): Step;
}

/** Fills the cache with what the settings cover: first the lists, then bodies, then their images. */
export function startAccountOfflineCache({
  accountId,
  storage,
  policy,
  getFolders,
  dependency: { scheduler, hasRoomFor, onError },
}: {
  accountId: string;
  storage: OfflineCacheStorage;
  policy: OfflineCachePolicySource;
  getFolders: GetFolders;
  dependency: Pick<OfflineCacheDependency, 'scheduler' | 'hasRoomFor' | 'onError'>;
}) {
  const lifetime = new AbortController();
  const { signal } = lifetime;
  const serialKey = `offline-cache:${accountId}`;
  const passes = createSerialQueue();
  /** Moves only when a pass succeeds, so that a failed one is made up for by the next. */
  let completeAsOf: number | undefined;
  /** Whether older mail has been left out for want of disk space, until a full pass makes up for it. */
  let isRecentOnly = false;
  /** When mail that has failed may be tried again. A full pass tries it in any case. */
  const retryAt = new Map<string, number>();
  const postpone = (itemId: string) => retryAt.set(itemId, Date.now() + retryDelayMs);
  const isPostponed = ({ itemId }: MailPosition) => Date.now() < (retryAt.get(itemId) ?? 0);

  function getTarget(folderId: string): RangeTarget | undefined {
    const settings = policy.getCurrent();
    if (settings.isErr() || !settings.value.folderIds.includes(folderId)) return undefined;
    const now = Date.now();
    const cutoffAt = getCutoffAt(settings.value, now);
    const recentSince = now - recentDays * millisecondsPerDay;
    return { folderId, cutoffAt: isRecentOnly ? Math.max(cutoffAt, recentSince) : cutoffAt };
  }

  async function checkRoom(): Promise<void> {
    if (!isRecentOnly && !(await hasRoomFor('allMail'))) isRecentOnly = true;
  }

  const ranges = createOfflineCacheRangeTasks({
    getCacheState: storage.getFolderCacheProgress,
    async cacheNextPage(folderId) {
      const progress = await storage.loadMoreFolder(folderId);
      await checkRoom();
      return progress;
    },
    getTarget,
    scheduler,
    serialKey,
  });

  async function walk(
    { folderId, since, gap }: { folderId: string; since: number; gap: BodyGap },
    step: (target: CacheTarget) => Step,
  ) {
    let afterItemId: string | undefined;
    let result: EitherResult<undefined, CacheStepError> = ok();
    let failureRun: string[] = [];
    const oldestDate = gap === 'all' ? Number.MIN_SAFE_INTEGER : Math.min(since, ...gap.values());
    const isComplete = ({ itemId, date }: MailPosition) =>
      date < since && gap !== 'all' && !gap.has(itemId);
    const isSkipped = (mail: MailPosition) => isComplete(mail) || isPostponed(mail);
    const run = async (): Step => {
      await checkRoom();
      const target = getTarget(folderId);
      if (!target) return ok({});
      const cutoffAt = Math.max(oldestDate, target.cutoffAt);
      return step({ folderId, afterItemId, cutoffAt, isSkipped });
    };
    do {
      const done: Awaited<Step> = await runStep(
        scheduler,
        { scope: offlineStorageWriteScope, serialKey, run },
        signal,
      );
      if (done.isErr()) {
        if (failureRun.length === longestFailureRun) {
          for (const itemId of failureRun) retryAt.delete(itemId);
          return done;
        }
        result = done;
        afterItemId = done.value.failedItemId;
        if (afterItemId === undefined) break;
        failureRun.push(afterItemId);
        // A connection may be back at the next change.
        if (done.value.code !== GlobalErrCode.DOWNLOAD_FILE_REQUEST_ERROR) postpone(afterItemId);
        continue;
      }
      failureRun = [];
      const { nextItemId, failures = [] } = done.value;
      for (const failure of failures) onError(failure);
      if (nextItemId !== undefined && failures.length > 0) postpone(nextItemId);
      afterItemId = nextItemId;
    } while (afterItemId !== undefined);
    return result;
  }

  async function cacheFolder(folderId: string, since: number): Promise<EitherResult<undefined>> {
    const target = getTarget(folderId);
    if (!target) return ok();
    const listed = await ranges.start(target);
    if (listed.isErr()) return listed;
    const gap = storage.bodyGaps.take(folderId);
    const mails = { folderId, since, gap };
    const bodies = await walk(mails, storage.cacheNextMailBody);
    const isOffline = bodies.isErr() && bodies.value.failedItemId === undefined;
    const images = isOffline
      ? bodies
      : await walk(mails, (next) =>
          storage.cacheNextMailInlineResources(next, () => signal.aborted),
        );
    const result = bodies.isErr() ? bodies : images;
    if (result.isErr()) storage.bodyGaps.add(folderId, gap);
    return result;
  }

  async function runPass(since: number): Promise<EitherResult<undefined>> {
    if (signal.aborted) return ok();
    const startedAt = Date.now();
    await checkRoom();
    await storage.followMoves();
    const folders = await getFolders();
    const results: EitherResult<unknown>[] = [policy.getCurrent(), folders];
    for (const { id } of folders.isOk() ? folders.value : []) {
      results.push(await cacheFolder(id, since));
    }
    const failures = results.filter((result) => result.isErr());
    for (const { value } of failures) {
      if (!signal.aborted && value.code !== workCancelledError.code) onError(value);
    }
    if (failures.length === 0) completeAsOf = startedAt;
    return failures[0] ?? ok();
  }

  function startOver(): void {
    completeAsOf = undefined;
    isRecentOnly = false;
  }

  const run = coalesce(() => {
    startOver();
    retryAt.clear();
    return runPass(Number.MIN_SAFE_INTEGER);
  }, passes);
  void run();

  return {
    run,
    /**
     * Covers only the mail that is dated since about the last successful pass, and older mail that
     * was moved or listed anew.
     */
    catchUp: coalesce(async () => {
      if (isRecentOnly && (await hasRoomFor('allMail'))) startOver();
      return runPass(completeAsOf ? completeAsOf - millisecondsPerDay : Number.MIN_SAFE_INTEGER);
    }, passes),
    tasks: ranges.tasks,
    async dispose(): Promise<void> {
      lifetime.abort();
      await ranges.dispose();
      await passes(async () => undefined);
    },
  };
}
