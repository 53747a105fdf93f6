/*
 * Keeps one folder's mail in the database and moves it in two directions: a sync key marks which
 * changes have been applied, and a history cursor marks how far back the cache reaches.
 * Synchronisation, page loads, single older mails and clearing take turns in a serial queue. A
 * batch is stored in one transaction with its new key, and listeners hear of it afterwards. If
 * that write fails, its changes are announced as uncached and remembered, so that a later success
 * doesn't present the same mail as new again.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type CoreApiMail,
  createMailItemsSyncService,
  getMailFolderType,
  type MailBatch,
  type MailItem,
  type MailItemsClient,
  type MailPage,
  SyncAction,
} from 'corvane-incremental-sync';
import { coalesce, createSerialQueue } from 'corvane-utils';
import { getLogger } from '../../monitor/logger.ts';
import type { FolderUnreadCount } from '../storage/dataDb/index.ts';
import type { MailItemStorage, MailRepository } from '../storage/mailDb/index.ts';
import { applyMailItem, type MailChange, transformCoreApiMailData } from './applyMailItem.ts';
import type { BodyGaps } from './createBodyGaps.ts';
import type { MovedMails } from './createMovedMails.ts';
import { createDatabaseError } from './databaseErrors.ts';

export type { MailChange };

const logger = getLogger('main.service.mailCache');

/**
 * Also the limit for fetching changes while the folder has no sync key.
 */
const firstPageSize = 25;
const pageSize = 50;
const changeBatchSize = 100;
/** As many rows with bodies as one transaction can delete without holding up the event loop. */
const deleteBatchSize = 200;

export interface MailSyncEvents {
  /** What the folder's windows show may have changed. */
  onFolderSnapshotChanged(folderId: string, options?: { historyOnly: boolean }): void;
  /** Not called for a folder's first synchronisation of a run, nor for full synchronisations. */
  onMailsChanged(folderId: string, changes: MailChange[]): void;
}

export interface FolderCacheProgress {
  /** The service has older mail than the cache. */
  hasMore: boolean;
  oldestDate?: number;
}

export interface FolderSyncDependencies {
  coreApi: MailItemsClient;
  storage: MailItemStorage;
  repository: MailRepository;
  movedMails: MovedMails;
  bodyGaps: BodyGaps;
  lifecycleSignal: AbortSignal;
  syncEvents: MailSyncEvents;
  updateFolderUnreadCount(count: FolderUnreadCount): void;
  /** Rows may have changed, bodies included. */
  onMailWritten(): void;
}

type SyncResult = EitherResult<{ snapshotChanged: boolean }>;

/** Keeps the cached mail of one folder current, and extends it into the past on demand. */
export class FolderSyncStorage {
  /** The service reported further changes that have not been applied yet. */
  isSyncPending = false;
  /** The last write failed, for instance on a full disk, so the cache may be out of date. */
  hasWriteFailed = false;

  readonly #folderId: string;
  readonly #dependencies: FolderSyncDependencies;
  readonly #service: ReturnType<typeof createMailItemsSyncService>;
  /** Changes and pages must not interleave, or an older response could overwrite a newer one. */
  readonly #runInFolder = createSerialQueue();
  /**
   * Set once a round of changes has been applied completely. Until then, changes are stored but
   * not reported as mail that has just come in.
   */
  #hasSynced = false;
  /** The last changes that couldn't be written, although the pages and the user know of them. */
  #unwrittenItems: MailItem[] = [];
  #loadMoreInFlight?: Promise<EitherResult<FolderCacheProgress>>;

  constructor(folderId: string, dependencies: FolderSyncDependencies) {
    this.#folderId = folderId;
    this.#dependencies = dependencies;
    this.#service = createMailItemsSyncService(dependencies.coreApi, folderId);
  }

  /**
   * Shares the queue with the other operations. Code that already runs in the queue calls
   * `#syncAndUpdateHistory` directly, since waiting for this from there would mean waiting for
   * itself.
   */
  readonly sync = coalesce(() => this.#syncAndUpdateHistory(), this.#runInFolder);

  getCacheProgress(): EitherResult<FolderCacheProgress> {
    // Without a history row nothing is known about older mail, so there may be more.
    return this.#readHistory().applyOnOk((history) => ({
      hasMore: history?.hasMore ?? true,
      oldestDate: history?.oldestDate ?? undefined,
    }));
  }

  /** Returns the step that fetches the next older page, unless the folder is complete. */
  getLoadMore(): (() => Promise<EitherResult<FolderCacheProgress>>) | undefined {
    const progress = this.getCacheProgress();
    // A failed read still yields a step, which then reports the error. So does a complete folder
    // with changes pending, because loading applies those first.
    if (progress.isOk() && !progress.value.hasMore && !this.isSyncPending) return undefined;
    return () => {
      // Calls made while a page is on its way share its promise instead of queueing another page.
      // Clearing it afterwards, also on failure, lets the next call fetch again.
      this.#loadMoreInFlight ??= this.#runInFolder(() => this.#loadMore()).finally(() => {
        this.#loadMoreInFlight = undefined;
      });
      return this.#loadMoreInFlight;
    };
  }

  /** Caches a single mail from beyond the cursor. Newer mail is left to the synchronisation. */
  addOlderMail(fetchMail: () => Promise<EitherResult<CoreApiMail | undefined>>) {
    const folderId = this.#folderId;
    return this.#runInFolder(async (): Promise<EitherResult<unknown>> => {
      // Fetched inside the queue, so that no synchronisation or page can move the cursor between
      // this response and its write.
      const fetched = await fetchMail();
      if (fetched.isErr() || !fetched.value) return fetched;
      const mail = fetched.value;
      const added = this.#write('add older mail', (repository) => {
        const history = repository.getHistory(folderId);
        // With a cursor at date 1000, mail of 900 is added and mail of 1100 is left alone. A
        // complete folder has nothing beyond its cursor, and without a known date 0 lets no
        // ordinary mail through.
        const isOlder = history?.hasMore && mail.date <= (history.oldestDate ?? 0);
        return isOlder && applyMailItem(repository, folderId, { ...mail, action: SyncAction.Add });
      });
      if (added.isOk() && added.value) {
        this.#dependencies.syncEvents.onMailsChanged(folderId, [
          { ...added.value, kind: 'updated' },
        ]);
      }
      return added;
    });
  }

  /** Deletes everything that is cached of the folder. */
  clear(): Promise<EitherResult<undefined>> {
    return this.#runInFolder(async () => {
      // Leaves at most one batch of rows, so that the last transaction can remove them together
      // with the cursor and the key.
      const shrunk = await this.#shrinkToOneBatch();
      if (shrunk.isErr()) return shrunk;
      return this.#write('delete folder', (repository) => {
        repository.deleteHistory(this.#folderId);
        repository.deleteSyncKey(this.#folderId);
        repository.deleteOldest(this.#folderId, deleteBatchSize);
        return undefined;
      });
    });
  }

  async #syncAndUpdateHistory(): Promise<SyncResult> {
    let snapshotChanged = false;
    do {
      // Read again in each round, because applying a batch has stored the key that the next
      // request must continue from.
      const syncKey = this.#readSyncKey();
      if (syncKey.isErr()) return syncKey;
      const batch = await this.#service.fetchChanges(
        syncKey.value,
        syncKey.value ? changeBatchSize : firstPageSize,
      );
      if (batch.isErr()) return batch;
      const applied = await this.#dataProcessor(batch.value, syncKey.value);
      if (applied.isErr()) return applied;
      snapshotChanged ||= applied.value;
      // Only an incremental batch means further changes by `more`. In a full one it means older
      // mail, and goes into the history as `hasMore`.
      this.isSyncPending = batch.value.processType === 'incrementalSync' && batch.value.more;
    } while (this.isSyncPending);
    this.#hasSynced = true;

    const history = this.#readHistory();
    if (history.isErr()) return history;
    // Incremental batches write no history row. If there is still none, the first page is fetched
    // to create the cursor.
    if (history.value) return ok({ snapshotChanged });
    const firstPage = await this.#fetchPage(undefined, firstPageSize);
    return firstPage.applyOnOk(() => ({ snapshotChanged: true }));
  }

  /** Commits a batch together with its sync key. Resolves to whether the cached mail changed. */
  async #dataProcessor(batch: MailBatch, syncKey: string): Promise<EitherResult<boolean>> {
    const folderId = this.#folderId;
    const { syncEvents, updateFolderUnreadCount, movedMails, bodyGaps } = this.#dependencies;
    const { items, newSyncKey, unreadCount } = batch;
    const isFull = batch.processType === 'fullSync';
    const isUnchanged = !isFull && items.length === 0 && newSyncKey === syncKey;
    // After a failed write even an unchanged batch goes on, since a successful write is what
    // resets `hasWriteFailed`.
    if (isUnchanged && !this.hasWriteFailed) return ok(false);

    const shrunk = isFull ? await this.#shrinkToOneBatch() : ok();
    if (shrunk.isErr()) return shrunk;
    const applied = this.#write('apply mail changes', (repository) => {
      // The old rows go before the new items are applied, or the deletion could take those as
      // well. After the shrinking, one batch covers all that is left.
      if (isFull) {
        repository.deleteHistory(folderId);
        repository.deleteOldest(folderId, deleteBatchSize);
      }
      const changes = items.flatMap((item) => applyMailItem(repository, folderId, item) ?? []);
      // Has to follow the items, because it looks up the date of the last one among the stored
      // rows.
      if (isFull) this.#saveHistory({ items, hasMore: batch.more });
      // In the same transaction as the changes: a key stored without them would make the next
      // request skip them for good.
      repository.saveSyncKey(folderId, newSyncKey);
      return changes;
    });
    if (applied.isErr()) {
      this.#announceUnwritten(items, isFull);
      return applied;
    }

    // Mail that was announced while it couldn't be written is now reported as updated. Otherwise
    // the user would be told of it as new a second time.
    const announcedIds = new Set(this.#unwrittenItems.map(({ itemId }) => itemId));
    this.#unwrittenItems = [];
    const changes = applied.value.map((change) =>
      change.kind === 'added' && announcedIds.has(change.mail.itemId)
        ? { ...change, kind: 'updated' as const }
        : change,
    );
    for (const { kind, mail } of changes) {
      // Noted after the write has succeeded, so a removal that failed leaves no trace here.
      if (kind === 'removed') movedMails.noteRemoval(mail.itemId);
    }
    if (isFull) bodyGaps.add(folderId, 'all');
    else {
      const added = changes.filter(({ kind }) => kind === 'added');
      bodyGaps.addMails(
        folderId,
        added.map(({ mail }) => mail),
      );
    }
    // An incremental batch without items leaves the count as it is, even if it carries one.
    if (unreadCount !== undefined && (isFull || items.length > 0)) {
      updateFolderUnreadCount({ folderId, folderType: getMailFolderType(folderId), unreadCount });
    }
    if (!isFull && this.#hasSynced && changes.length > 0)
      syncEvents.onMailsChanged(folderId, changes);
    // Changes to mail outside the cache are reported above, but don't alter what the cache would
    // show.
    const dataChanged = isFull || changes.some(({ isCached }) => isCached);
    if (dataChanged) syncEvents.onFolderSnapshotChanged(folderId);
    return ok(dataChanged);
  }

  /** Without room for the changes, the pages list the folder from the service. */
  #announceUnwritten(items: MailItem[], isFull: boolean): void {
    const folderId = this.#folderId;
    const unwrittenItems = this.#unwrittenItems;
    const { lifecycleSignal, syncEvents } = this.#dependencies;
    // Every retry fetches the same changes again.
    const isRepeat = JSON.stringify(items) === JSON.stringify(unwrittenItems);
    if (isRepeat || lifecycleSignal.aborted) return;
    // Remembered before the checks below, so that the next attempt can recognise a repeat even
    // when nothing was announced as added.
    this.#unwrittenItems = items;
    syncEvents.onFolderSnapshotChanged(folderId);
    if (isFull || !this.#hasSynced) return;
    // A retry can bring more than the last attempt. If mail 1 was announced before and now 1 and 2
    // arrive, only 2 is reported as added.
    const announcedIds = new Set(unwrittenItems.map(({ itemId }) => itemId));
    const added = items.filter(
      ({ action, itemId }) => action === SyncAction.Add && !announcedIds.has(itemId),
    );
    const toChange = ({ action: _, ...fields }: MailItem): MailChange => ({
      kind: 'added',
      mail: transformCoreApiMailData({ ...fields, folderId }),
      isCached: false,
    });
    if (added.length > 0) syncEvents.onMailsChanged(folderId, added.map(toChange));
  }

  /**
   * Deletes the oldest mail of a large folder in slices until one transaction can replace the rest.
   * If the process dies in between, what remains is the newest mail and no cursor: still consistent.
   */
  async #shrinkToOneBatch(): Promise<EitherResult<undefined>> {
    // With 450 mails, two rounds delete 200 each; the third finds 50, deletes nothing and ends the
    // loop.
    while (true) {
      const deleted = this.#write('delete folder mails for full sync', (repository) => {
        if (!repository.hasMoreMailThan(this.#folderId, deleteBatchSize)) return 0;
        // The cursor goes in the same transaction as the first slice, since it would otherwise
        // point at mail that is gone.
        repository.deleteHistory(this.#folderId);
        return repository.deleteOldest(this.#folderId, deleteBatchSize);
      });
      if (deleted.isErr()) return deleted;
      if (deleted.value === 0) return ok();
      await Promise.all([this.#dependencies.storage.checkpointIfDue(), nextTurn()]);
    }
  }

  async #loadMore(): Promise<EitherResult<FolderCacheProgress>> {
    let history = this.#readHistory();
    // Older pages need a cursor and a current sync key. A failed read doesn't start a
    // synchronisation; its error is returned below.
    if (this.isSyncPending || (history.isOk() && !history.value)) {
      const synced = await this.#syncAndUpdateHistory();
      if (synced.isErr()) return synced;
      history = this.#readHistory();
    }
    if (history.isErr()) return history;
    if (history.value?.hasMore) {
      const page = await this.#fetchPage(history.value.oldestItemId ?? undefined, pageSize);
      if (page.isErr()) return page;
    }
    return this.getCacheProgress();
  }

  async #fetchPage(oldestItemId: string | undefined, limit: number) {
    const folderId = this.#folderId;
    const syncKey = this.#readSyncKey();
    if (syncKey.isErr()) return syncKey;
    // The checkpoint uses the time that the request takes anyway.
    const [page] = await Promise.all([
      this.#service.fetchPage(syncKey.value, limit, oldestItemId),
      this.#dependencies.storage.checkpointIfDue(),
    ]);
    if (page.isErr()) return page;
    const { items, hasMore } = page.value;
    // A page that claims more mail must end at another item than the cursor. With the cursor at
    // m7, an empty page or one ending in m7 is refused; otherwise every further load would ask for
    // the same page again.
    if (hasMore && (items.at(-1)?.itemId ?? oldestItemId) === oldestItemId) {
      return err({
        code: GlobalErrCode.SYNC_SERVICE_UNEXPECT_RESPONSE_DATA,
        reason: `History cursor did not advance. folderId:[${folderId}]`,
      });
    }
    const saved = this.#write('save folder history', (repository) => {
      for (const item of items) applyMailItem(repository, folderId, item);
      this.#saveHistory(page.value);
    });
    if (saved.isOk()) {
      this.#dependencies.syncEvents.onFolderSnapshotChanged(folderId, { historyOnly: true });
    }
    return saved;
  }

  #saveHistory({ items, hasMore }: MailPage): void {
    const { repository } = this.#dependencies;
    const previous = repository.getHistory(this.#folderId);
    // Pages run from newest to oldest, so the last item becomes the cursor.
    const itemId = items.at(-1)?.itemId;
    const oldest = itemId === undefined ? undefined : repository.findHead(itemId);
    // An empty page keeps the previous cursor and date and changes only `hasMore`. In a full
    // synchronisation the previous row is already deleted, so an empty batch stores null for both.
    repository.saveHistory({
      folderId: this.#folderId,
      oldestItemId: itemId ?? previous?.oldestItemId ?? null,
      oldestDate: oldest?.date ?? previous?.oldestDate ?? null,
      hasMore,
    });
  }

  #readHistory() {
    return this.#read('read folder history', (repository) => repository.getHistory(this.#folderId));
  }

  #readSyncKey() {
    return this.#read('read sync key', (repository) => repository.getSyncKey(this.#folderId));
  }

  #read<T>(operation: string, work: (repository: MailRepository) => T): EitherResult<T> {
    const { storage, repository, lifecycleSignal } = this.#dependencies;
    const describe = createDatabaseError(operation, this.#folderId);
    // Checked before each access, because work that was queued or waiting for the service can
    // resume after the account's release.
    if (lifecycleSignal.aborted) return err(describe('the account was released'));
    const result = storage.attempt(() => work(repository), describe);
    if (result.isErr()) logger.error(`Process folder ${this.#folderId} mail failed:`, result.value);
    return result;
  }

  #write<T>(operation: string, work: (repository: MailRepository) => T): EitherResult<T> {
    const result = this.#read(operation, (repository) =>
      repository.transaction(() => work(repository)),
    );
    // Follows the latest write of any kind, including one refused because the account was
    // released. Plain reads leave it alone.
    this.hasWriteFailed = result.isErr();
    if (result.isOk()) this.#dependencies.onMailWritten();
    return result;
  }
}
