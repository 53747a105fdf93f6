import { type EitherResult, ok } from 'corvane-err-utils';
import { coalesce, createSerialQueue } from 'corvane-utils';
import type { CleanupStatus } from '#common/bridge/offlineCacheDebug.ts';
import type { CoreApiMailClient } from '../mailCache/index.ts';
import type { ResourceContentStore } from '../resourceContentStore/index.ts';
import {
  type BackgroundWorkScheduler,
  offlineStorageWriteScope,
  runStep,
} from '../scheduler/index.ts';
import type { StorageMailHead } from '../storage/mailDb/index.ts';
import { getMailIdOfReference } from './attachmentVersion.ts';
import { isEligibleForCleanup } from './cacheRange.ts';
import type { OfflineCachePolicySource } from './createOfflineCacheSettingsService.ts';

/** Its own scope, as freeing space must go on while a full disk has paused the writes. */
const cleanupScope = Symbol('mail:offline-storage-cleanup');
const stepDurationMs = 5;
/** 16 MB, in pages of 4 KB. New mail soon fills less. */
const leastFreePages = 4096;
/**
 * Also 16 MB. What frees space is written to the write-ahead log first, and the usual 100 MB may be more
 * than a nearly full disk has left.
 */
const longestLogPages = 4096;
/** Among gigabytes of free pages, each takes up to a millisecond. */
const pagesAtOnce = 4;

export type OfflineCacheCleanup = ReturnType<typeof createOfflineCacheCleanup>;

/** Drops the bodies and files of mail that the settings no longer cover. List rows always stay. */
export function createOfflineCacheCleanup({
  accountId,
  store,
  scheduler,
  policy,
  mailClient,
}: {
  accountId: string;
  store: Pick<ResourceContentStore, 'pages' | 'removeStoredReference'>;
  scheduler: BackgroundWorkScheduler;
  policy: Pick<OfflineCachePolicySource, 'getCurrent'>;
  mailClient: Pick<
    CoreApiMailClient,
    'findStoredRow' | 'scanStoredBodies' | 'dropMailBody' | 'freePages' | 'checkpointIfDue'
  >;
}) {
  const lifetime = new AbortController();
  const runs = createSerialQueue();
  let state: CleanupStatus = { status: 'idle', removed: 0, skipped: 0 };

  const step = <T>(run: () => Promise<EitherResult<T>>) =>
    runStep(
      scheduler,
      { scope: cleanupScope, serialKey: `offline-cleanup:${accountId}`, run },
      lifetime.signal,
    );

  /** Reads the settings anew each time, so that widening them takes effect at once. */
  const eligible = (row: StorageMailHead) =>
    policy.getCurrent().applyOnOk((settings) => isEligibleForCleanup(row, settings, Date.now()));

  function count(isRemoved: boolean): void {
    state[isRemoved ? 'removed' : 'skipped'] += 1;
  }

  function canRemoveFile({ referenceId }: { referenceId: string }): EitherResult<boolean> {
    const row = mailClient.findStoredRow(getMailIdOfReference(referenceId) ?? '');
    if (row.isErr()) return row;
    // Without a row, the mail was deleted or has moved and got another id.
    return row.value ? eligible(row.value) : ok(true);
  }

  async function removeFiles(): Promise<EitherResult<unknown>> {
    for await (const page of store.pages()) {
      if (page.isErr()) return page;
      for (const { referenceId } of page.value) {
        const removal = await step(() => store.removeStoredReference(referenceId, canRemoveFile));
        if (removal.isErr()) return removal;
        count(removal.value.removed);
      }
    }
    return ok();
  }

  async function dropBodies(): Promise<EitherResult<unknown>> {
    let position: number | undefined = 0;
    async function dropSome(): Promise<EitherResult<unknown>> {
      const endAt = performance.now() + stepDurationMs;
      while (position !== undefined && performance.now() < endAt) {
        const scanned = mailClient.scanStoredBodies(position, 10);
        if (scanned.isErr()) return scanned;
        for (const row of scanned.value.rows) {
          const isEligible = eligible(row);
          if (isEligible.isErr()) return isEligible;
          const dropped = isEligible.value ? mailClient.dropMailBody(row.itemId) : ok();
          if (dropped.isErr()) return dropped;
          count(isEligible.value);
        }
        position = scanned.value.nextPosition;
      }
      return ok();
    }
    while (position !== undefined) {
      await mailClient.checkpointIfDue(longestLogPages);
      const dropped = await step(dropSome);
      if (dropped.isErr()) return dropped;
    }
    return ok();
  }

  /** Without it, the database would keep its size. */
  async function shrinkDatabase(): Promise<EitherResult<unknown>> {
    let free = mailClient.freePages(0);
    if (free.isErr() || free.value < leastFreePages) return free;
    async function freeSome() {
      const endAt = performance.now() + stepDurationMs;
      do free = mailClient.freePages(pagesAtOnce);
      while (free.isOk() && free.value > 0 && performance.now() < endAt);
      return free;
    }
    while (free.isOk() && free.value > 0) {
      await mailClient.checkpointIfDue(longestLogPages);
      free = await step(freeSome);
    }
    // The file gets shorter only now.
    await mailClient.checkpointIfDue(1);
    return free;
  }

  return {
    getStatus: (): CleanupStatus => ({ ...state }),
    run: coalesce(async (): Promise<CleanupStatus> => {
      if (lifetime.signal.aborted) return state;
      state = { status: 'running', removed: 0, skipped: 0 };
      const files = await removeFiles();
      const dropped = files.isErr() ? files : await dropBodies();
      // After a failure, too: a full disk needs the space of what was dropped before.
      const shrunk = lifetime.signal.aborted ? dropped : await shrinkDatabase();
      const result = dropped.isErr() ? dropped : shrunk;
      state = result.isOk()
        ? { ...state, status: 'completed' }
        : { ...state, status: 'failed', error: result.value.code };
      if (state.removed > 0) scheduler.allowOneRetry(offlineStorageWriteScope);
      return state;
    }, runs),
    async dispose(): Promise<void> {
      lifetime.abort();
      await runs(async () => undefined);
    },
  };
}
