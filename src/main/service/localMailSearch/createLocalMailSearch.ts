import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import type { EncodedListQuery, MailAddressTerms } from 'corvane-request-routes';
import {
  type MailItemStorage,
  MailRepository,
  type Pagination,
  storageMailToCoreApiMail,
} from '../storage/mailDb/index.ts';
import { matchesFilters, toMatchExpression } from './compileQuery.ts';
import { createSearchIndexer } from './createSearchIndexer.ts';
import { firstDocumentIdAt, SearchIndex } from './SearchIndex.ts';

const sliceMs = 8;
/** How long a search waits for the mail that is still queued for the index. */
const indexGraceMs = 30;
const candidateBatchSize = 2000;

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
  const indexer = createSearchIndexer({ storage, repository, index, lifecycleSignal });
  let isEnabled = false;

  /** Yields each candidate's mail if it matches, and nothing if not, so that the caller can pause. */
  function* scan(query: EncodedListQuery, expression: string | undefined) {
    let fromId = firstDocumentIdAt(query.endTime ?? Infinity);
    const endId = firstDocumentIdAt((query.startTime ?? 0) - 1);
    while (true) {
      const documentIds = index.find(expression, fromId, candidateBatchSize);
      for (const documentId of documentIds) {
        if (query.startTime && documentId >= endId) return;
        const row = repository.findHead(index.getItemId(documentId) ?? '');
        const mail = row && storageMailToCoreApiMail(row);
        yield mail && matchesFilters(query, mail) ? mail : undefined;
        fromId = documentId + 1;
      }
      if (documentIds.length < candidateBatchSize) return;
    }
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
    await Promise.race([indexer.drain(), sleep(indexGraceMs)]);

    const candidates = scan(query, match.expression);
    const found: CoreApiMail[] = [];
    const end = offset + limit;
    function searchSlice(): boolean {
      const deadline = performance.now() + sliceMs;
      do {
        const { done, value } = candidates.next();
        if (value) found.push(value);
        if (done || found.length > end) return true;
      } while (performance.now() < deadline);
      return false;
    }

    while (true) {
      const isDone = storage.attempt(searchSlice, (reason) => ({
        code: GlobalErrCode.MAIL_LIST_SEARCH_DATA_UNAVAILABLE,
        reason,
      }));
      if (isDone.isErr()) return isDone;
      if (isDone.value) return ok({ mails: found.slice(offset, end), hasMore: found.length > end });
      await nextTurn();
    }
  }

  return {
    search,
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
