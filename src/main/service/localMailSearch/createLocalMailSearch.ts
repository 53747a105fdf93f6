/*
 * Answers list queries from an account's cached mail. A search compiles the query, gives the
 * indexer a moment to catch up, then fetches document ids in growing batches and tests the mails
 * behind them in short slices, until the page is full or the ids run out. Since ids rise as dates
 * fall, results arrive newest first without sorting. Enabling the search and later mail changes
 * only schedule the indexer, which shares the storage connection and query threads with the
 * search.
 */
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import type { EncodedListQuery, MailAddressTerms } from 'corvane-request-routes';
import { getLogger } from '../../monitor/logger.ts';
import { createQueryThreads } from '../storage/database/createQueryThreads.ts';
import {
  type MailItemStorage,
  MailRepository,
  type Pagination,
  storageMailToCoreApiMail,
} from '../storage/mailDb/index.ts';
import { matchesFilters, toMatchExpression } from './compileQuery.ts';
import { createSearchIndexer } from './createSearchIndexer.ts';
import {
  type DocumentRange,
  findMatchesSql,
  firstDocumentIdAt,
  SearchIndex,
} from './SearchIndex.ts';

const logger = getLogger('main.service.localMailSearch');

const sliceMs = 8;
/** How long a search waits for the mail that is still queued for the index. */
const indexGraceMs = 30;
const firstBatchSize = 2000;

const searchError = (reason: string) => ({
  code: GlobalErrCode.MAIL_LIST_SEARCH_DATA_UNAVAILABLE,
  reason,
});

export interface LocalSearchRequest extends Pagination {
  query: EncodedListQuery;
  addressTerms?: MailAddressTerms;
}

export type LocalMailSearch = ReturnType<typeof createLocalMailSearch>;

/** Searches an account's cached mail. It indexes nothing until it is enabled. */
export function createLocalMailSearch({
  storage,
  lifecycleSignal,
}: {
  storage: MailItemStorage;
  lifecycleSignal: AbortSignal;
}) {
  const repository = new MailRepository(storage.connection);
  const index = new SearchIndex(storage.connection);
  const threads = createQueryThreads(storage.connection.name);
  const indexer = createSearchIndexer({ storage, repository, index, threads, lifecycleSignal });
  lifecycleSignal.addEventListener('abort', threads.dispose, { once: true });
  let isEnabled = false;

  async function findDocuments(
    expression: string | undefined,
    range: DocumentRange,
  ): Promise<EitherResult<ArrayLike<number>>> {
    // A text match can be slow, so it runs on a query thread. If that fails, the same search runs
    // here on the storage connection; plain range listings come here directly.
    if (expression) {
      const { fromId, endId, limit } = range;
      // The order follows the placeholders of the SQL. Row ids are BigInt because plain numbers
      // would be bound as floats.
      const parameters = [expression, BigInt(fromId), BigInt(endId), limit];
      try {
        return ok(await threads.allNumbers(findMatchesSql, parameters));
      } catch (exception) {
        logger.warn('searching on another thread failed', exception);
      }
    }
    return storage.attempt(() => index.find(expression, range), searchError);
  }

  /** One page of matching mail, newest first. */
  async function search({
    query,
    addressTerms,
    offset,
    limit,
  }: LocalSearchRequest): Promise<EitherResult<{ mails: CoreApiMail[]; hasMore: boolean }>> {
    const match = toMatchExpression(query, addressTerms);
    if (!match) return ok({ mails: [], hasMore: false });
    // If the time runs out first, indexing continues in the background and this search may miss
    // mail that is still queued.
    await Promise.race([indexer.drain(), sleep(indexGraceMs)]);

    const found: CoreApiMail[] = [];
    const end = offset + limit;
    // The end id is exclusive. With a start time of 1000 it is the first id of date 999, which is
    // where the ids of date 1000 stop.
    const endId = query.startTime
      ? firstDocumentIdAt(query.startTime - 1)
      : Number.MAX_SAFE_INTEGER;
    // Without an end time this is id 0. Otherwise it still admits mail dated exactly at the end
    // time, which matchesFilters then drops.
    let fromId = firstDocumentIdAt(query.endTime ?? Infinity);
    let documentIds: ArrayLike<number> = [];
    let position = 0;

    /** Returns whether the candidates are used up, or the page is full. */
    function matchSlice(): boolean {
      const deadline = performance.now() + sliceMs;
      // The test comes last, so every slice gets through at least one candidate, however slow it
      // is.
      do {
        const documentId = documentIds[position];
        if (documentId === undefined) return true;
        position += 1;
        // Indexing can go on between slices, so the mail behind an id may have gone since the
        // batch was read. It is then skipped.
        const row = repository.findHead(index.getItemId(documentId) ?? '');
        const mail = row && storageMailToCoreApiMail(row);
        if (mail && matchesFilters(query, mail)) found.push(mail);
      } while (found.length <= end && performance.now() < deadline);
      // One match beyond the page proves that there is more. With offset 2 and limit 2, collecting
      // stops at the fifth match. False here means that only the time ran out.
      return found.length > end;
    }

    // Each batch repeats the search in the index, so there should be few.
    for (let batchSize = firstBatchSize; ; batchSize *= 10) {
      const range = { fromId, endId, limit: batchSize };
      const batch = await findDocuments(match.expression, range);
      if (batch.isErr()) return batch;
      documentIds = batch.value;
      position = 0;
      while (true) {
        const isDone = storage.attempt(matchSlice, searchError);
        if (isDone.isErr()) return isDone;
        if (isDone.value) break;
        // Gives other work a turn; documentIds and position keep the place for the next slice.
        await nextTurn();
      }
      // A batch shorter than its limit was the last one in the range.
      if (found.length > end || documentIds.length < batchSize) {
        return ok({ mails: found.slice(offset, end), hasMore: found.length > end });
      }
      // The batch is used up, so position - 1 is its last id and the next batch starts just after
      // it. Matches found so far are kept.
      fromId = (documentIds[position - 1] ?? fromId) + 1;
    }
  }

  return {
    search,
    // The search function does not check this itself, so callers have to ask first. It turns true
    // at once, before the queue is worked off.
    canSearch: () => isEnabled,
    enable(): void {
      isEnabled = true;
      indexer.schedule();
    },
    onMailChanged(): void {
      if (isEnabled) indexer.schedule();
    },
    /** Resolves once everything cached so far can be found. */
    whenIndexed: indexer.drain,
  };
}
