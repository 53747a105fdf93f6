import { setTimeout as sleep } from 'node:timers/promises';
import { GlobalErrCode } from 'corvane-err-utils';
import { coalesce, createCountDown } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';
import type { QueryThreads } from '../storage/database/createQueryThreads.ts';
import {
  findWithBodySql,
  type MailItemStorage,
  type MailPosition,
  type MailRepository,
} from '../storage/mailDb/index.ts';
import type { SearchDocument, SearchIndex } from './SearchIndex.ts';
import { prepareSearchDocument, shortenBodies } from './searchDocument.ts';

const logger = getLogger('main.service.localMailSearch');

const sliceMs = 6;
const batchSize = 100;
/** Lets changes accumulate, since the index is much cheaper to write in batches. */
const startDelayMs = 500;
const retryDelayMs = 60_000;
const longBodyByteLength = 1_000_000;

/** A mail whose preparation spans several slices. */
interface UnfinishedMail {
  itemId: string;
  version: string | undefined;
  date: number;
  steps: Generator<void, SearchDocument>;
}

/** Works off the index queue in short slices, newest mail first. */
export function createSearchIndexer({
  storage,
  repository,
  index,
  threads,
  lifecycleSignal,
}: {
  storage: MailItemStorage;
  repository: MailRepository;
  index: SearchIndex;
  threads: QueryThreads;
  lifecycleSignal: AbortSignal;
}) {
  const timer = createCountDown();
  let isScheduled = false;
  let unfinished: UnfinishedMail | undefined;
  /** The next mail in the queue, if its body is too long to be read in a slice. */
  let longMail: Pick<UnfinishedMail, 'itemId' | 'version'> | undefined;
  lifecycleSignal.addEventListener('abort', timer.stop, { once: true });

  /** Returns false if the deadline passed first, or the mail must be read by another thread. */
  function indexMail(queued: MailPosition, deadline: number): boolean {
    const { itemId } = queued;
    if (unfinished?.itemId !== itemId || unfinished.version !== repository.getVersion(itemId)) {
      unfinished = undefined;
      if (repository.getBodyByteLength(itemId) > longBodyByteLength) {
        longMail = { itemId, version: repository.getVersion(itemId) };
        return false;
      }
      const row = repository.findWithBody(itemId);
      if (!row) {
        index.replace(queued);
        return true;
      }
      const steps = prepareSearchDocument(row);
      unfinished = { itemId, version: undefined, date: row.date, steps };
    }
    do {
      const step = unfinished.steps.next();
      if (!step.done) continue;
      index.replace(queued, { date: unfinished.date, document: step.value });
      unfinished = undefined;
      return true;
    } while (performance.now() < deadline);
    unfinished.version ??= repository.getVersion(itemId);
    return false;
  }

  async function readLongMail({ itemId, version }: NonNullable<typeof longMail>): Promise<void> {
    longMail = undefined;
    const [row] = await threads.all(findWithBodySql, [itemId], shortenBodies);
    if (!row) return;
    unfinished = { itemId, version, date: row.date, steps: prepareSearchDocument(row) };
  }

  /** Returns whether there may be more to do. */
  function indexSlice(): boolean {
    const deadline = performance.now() + sliceMs;
    while (index.mergeStep()) {
      if (performance.now() >= deadline) return true;
    }
    const queue = index.getQueued(batchSize);
    for (const queued of queue) {
      if (!indexMail(queued, deadline) || performance.now() >= deadline) break;
    }
    return queue.length > 0;
  }

  /** Resolves when the queue is empty, or indexing has failed and is waiting for a retry. */
  const drain = coalesce(async () => {
    while (!lifecycleSignal.aborted) {
      const indexed = storage.attempt(
        () => repository.transaction(indexSlice),
        (reason) => ({ code: GlobalErrCode.STORAGE_OP_ERROR, reason }),
      );
      if (indexed.isErr()) {
        logger.warn('indexing mail failed', indexed.value);
        unfinished = undefined;
        return schedule(retryDelayMs);
      }
      if (!indexed.value) return;
      try {
        if (longMail) await readLongMail(longMail);
      } catch (exception) {
        logger.warn('reading a long mail on another thread failed', exception);
        return schedule(retryDelayMs);
      }
      await Promise.all([storage.checkpointIfDue(), sleep(1)]);
    }
  });

  function schedule(delayMs = startDelayMs): void {
    if (isScheduled || lifecycleSignal.aborted) return;
    isScheduled = true;
    timer.start(delayMs, () => {
      isScheduled = false;
      void drain();
    });
  }

  return { drain, schedule };
}
