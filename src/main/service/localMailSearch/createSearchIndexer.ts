import { setTimeout as sleep } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { GlobalErrCode } from 'corvane-err-utils';
import { coalesce, createCountDown } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';
import type {
  MailItemStorage,
  MailPosition,
  MailRepository,
  StorageMail,
} from '../storage/mailDb/index.ts';
import type { SearchDocument, SearchIndex } from './SearchIndex.ts';
import { prepareSearchDocument } from './searchDocument.ts';

const logger = getLogger('main.service.localMailSearch');

const sliceMs = 6;
const batchSize = 100;
/** Lets changes accumulate, since the index is much cheaper to write in batches. */
const startDelayMs = 500;
const retryDelayMs = 60_000;

/** Works off the index queue in short slices, newest mail first. */
export function createSearchIndexer({
  storage,
  repository,
  index,
  lifecycleSignal,
}: {
  storage: MailItemStorage;
  repository: MailRepository;
  index: SearchIndex;
  lifecycleSignal: AbortSignal;
}) {
  const timer = createCountDown();
  let isScheduled = false;
  /** A long mail whose preparation spans several slices. */
  let unfinished: { row: StorageMail; steps: Generator<void, SearchDocument> } | undefined;
  lifecycleSignal.addEventListener('abort', timer.stop, { once: true });

  /** Returns false if the deadline passed first. */
  function indexMail(queued: MailPosition, deadline: number): boolean {
    const row = repository.findWithBody(queued.itemId);
    if (!row) {
      index.replace(queued);
      return true;
    }
    if (!unfinished || !isDeepStrictEqual(unfinished.row, row)) {
      unfinished = { row, steps: prepareSearchDocument(row) };
    }
    do {
      const step = unfinished.steps.next();
      if (!step.done) continue;
      unfinished = undefined;
      index.replace(queued, { date: row.date, document: step.value });
      return true;
    } while (performance.now() < deadline);
    return false;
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
