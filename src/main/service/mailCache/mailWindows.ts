import { type EitherResult, ok } from 'corvane-err-utils';
import {
  type MailRepository,
  type MailWindowFilter,
  type Pagination,
  storageMailToCoreApiMail,
} from '../storage/mailDb/index.ts';
import type { FolderStates } from './createFolderStates.ts';
import { mailListReadError } from './databaseErrors.ts';
import type { FolderSyncDependencies } from './FolderSyncStorage.ts';

export interface WindowQuery {
  where: MailWindowFilter;
  pagination: Pagination;
  /** Fetch older mail until the window is full or the folder ends. */
  waitForComplete?: boolean;
}

export interface MailWindow<Entry> {
  data: Entry[];
  hasMore: boolean;
  /** The window is short although more mail may exist, so waiting could fill it. */
  pageIncomplete: boolean;
}

/** Reads the keys of a window, and turns the keys that fall inside it into entries. */
interface WindowReader<Key, Entry> {
  readWindowRows(where: MailWindowFilter, pagination: Pagination): Key[];
  assemble(key: Key): Entry;
}

/** A conversation's cached mails, newest first. */
export function readSession(repository: MailRepository, sessionId: string, includeBody = false) {
  const rows = repository.findBySessionId(sessionId, { includeBody });
  return { sessionId, mails: rows.map(storageMailToCoreApiMail) };
}

/** Pages of a folder's mails or conversations, newest first. */
export function createMailWindows(
  { storage, repository }: FolderSyncDependencies,
  folders: FolderStates,
) {
  function createWindows<Key, Entry>({ readWindowRows, assemble }: WindowReader<Key, Entry>) {
    /** All reads happen in one synchronous step, so no write can come between them. */
    function readWindowData({ where, pagination }: WindowQuery): EitherResult<MailWindow<Entry>> {
      const { offset, limit } = pagination;
      return storage.attempt(() => {
        const rows = readWindowRows(where, { offset, limit: limit + 1 });
        const isComplete =
          repository.getHistory(where.folderId)?.hasMore === false &&
          !folders.peek(where.folderId).isSyncPending;
        const hasMore = rows.length > limit || !isComplete;
        const data = rows.slice(0, limit).map(assemble);
        return { data, hasMore, pageIncomplete: hasMore && data.length < limit };
      }, mailListReadError(where.folderId));
    }

    /** Responds from the cache where it can, and synchronises the folder in the background. */
    async function queryWindow(query: WindowQuery): Promise<EitherResult<MailWindow<Entry>>> {
      const { where, pagination, waitForComplete = false } = query;
      const snapshot = readWindowData(query);
      if (snapshot.isErr()) return snapshot;
      const syncing = folders.syncFolder(where.folderId);

      const { data, pageIncomplete } = snapshot.value;
      const isEmptyFirstPage = pagination.offset === 0 && data.length === 0;
      if (isEmptyFirstPage && (waitForComplete || !pageIncomplete)) {
        const synced = await syncing;
        if (synced.isErr()) return synced;
        if (!waitForComplete) return readWindowData(query);
      } else if (!waitForComplete || !pageIncomplete) {
        return snapshot;
      }
      return fillWindow(query);
    }

    async function fillWindow(query: WindowQuery): Promise<EitherResult<MailWindow<Entry>>> {
      const folder = await folders.getSyncInstance(query.where.folderId);
      if (folder.isErr()) return folder;
      while (true) {
        const window = readWindowData(query);
        if (window.isErr() || !window.value.pageIncomplete) return window;
        const loadMore = folder.value.getLoadMore();
        if (!loadMore) return ok(window.value);
        const loaded = await loadMore();
        if (loaded.isErr()) return loaded;
      }
    }

    return { readWindowData, queryWindow };
  }

  return {
    mails: createWindows({
      readWindowRows: (where, pagination) => repository.queryMailWindow(where, pagination),
      assemble: storageMailToCoreApiMail,
    }),
    sessions: createWindows({
      readWindowRows: (where, pagination) => repository.querySessionWindow(where, pagination),
      assemble: (sessionId) => readSession(repository, sessionId),
    }),
  };
}
