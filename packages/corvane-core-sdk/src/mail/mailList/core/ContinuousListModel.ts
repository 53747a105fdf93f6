import { type EitherResult, ok } from 'corvane-err-utils';
import {
  concatPages,
  countItems,
  createContinuousPagesSelector,
} from '../pages/continuousPages.ts';
import { loadListPage } from '../pages/loadListPage.ts';
import {
  getListOverlapInfo,
  MAX_OVERLAP_DIFF_COUNT,
  OVERLAP_COUNT,
  type OverlapOptions,
} from '../pages/overlap.ts';
import { processRemoveByIdsForPages } from '../pages/pageProcessors.ts';
import type { Pages, PagesEdit } from '../pages/types.ts';
import { type ListLoadState, ListModel } from './ListModel.ts';
import { type ChangedIds, type ListUpdate, ListUpdateQueue } from './ListUpdateQueue.ts';
import type { OffsetListOptions, OffsetSource, PageRead, SourcePage } from './OffsetSource.ts';
import { type RowReader, rereadChangedRows, rereadFromTop } from './rereadRows.ts';
import { reuseUnchangedRows } from './reuseUnchangedRows.ts';
import { rowsAfter } from './rowsAfter.ts';
import { Staleness } from './Staleness.ts';

/** A silent reload reads at most this many rows, and keeps those after them as they are. */
const maxReloadedRows = 10_000;

interface ListState<Item> extends ListLoadState {
  /** Stored as fetched, with their overlaps; published joined, with every row once. */
  pages: Pages<Item>;
  /** Absent when the list comes from the desktop's cache. */
  total?: number;
  hasMore: boolean;
  newMailCount: number;
}

export type ContinuousListValue<Item, Extra> = ListState<Item> & Extra;

/** An offset-paged list that grows as the user scrolls. Its pages are joined at their overlap. */
export abstract class ContinuousListModel<Item extends { id: string }, Extra> extends ListModel<
  Item,
  ListState<Item> & { extra: Extra },
  ContinuousListValue<Item, Extra>
> {
  readonly #source: OffsetSource<Item, Extra>;
  readonly #pageSize: number;
  readonly #overlap: OverlapOptions<Item>;
  readonly #selectPages: (pages: Pages<Item>) => Pages<Item>;
  readonly #queue = new ListUpdateQueue((update) => this.#handleUpdateEvent(update));
  /** While stale, any row may be out of date, so the next background load reads them all. */
  readonly #staleness = new Staleness();

  constructor({ source, pageSize, initialExtra, reportsNewMail }: OffsetListOptions<Item, Extra>) {
    const overlap = { getItemId: source.getItemId, maxOverlapDiffCount: MAX_OVERLAP_DIFF_COUNT };
    const selectPages = createContinuousPagesSelector({ ...overlap, keepOriginPage: false });
    super({
      initValue: {
        pages: [],
        hasMore: true,
        isLoadingMore: false,
        newMailCount: 0,
        extra: initialExtra,
      },
      modelTransformer: ({ extra, ...state }) => ({
        ...state,
        ...extra,
        pages: selectPages(state.pages),
        newMailCount: reportsNewMail ? state.newMailCount : 0,
      }),
    });
    this.#source = source;
    this.#pageSize = pageSize;
    this.#overlap = overlap;
    this.#selectPages = selectPages;
  }

  /** What views call at the end of the list, and to retry after an error. */
  enqueueNextPage(): void {
    if (!this.originValue.isLoadingMore) this.#queue.enqueueNextPage();
  }

  /** Returns the id of the queued reload. */
  enqueueReload({ isSilence }: { isSilence: boolean }): string {
    return this.#queue.enqueueReload(isSilence);
  }

  /** An explicit reload returns to the first page; a silent one keeps the list's length. */
  reload({ isSilence = false }: { isSilence?: boolean } = {}): Promise<void> {
    return this.#queue.whenFinished(this.enqueueReload({ isSilence }));
  }

  /** Loads at once, bypassing the queue and superseding a running load. */
  loadNextPage(): Promise<EitherResult<undefined>> {
    return this.#loadPage({ fromStart: false });
  }

  /** Reads one page without changing the value. */
  loadPageData(read: PageRead) {
    return this.#source.getPageData(read);
  }

  clearNewMailCount(): void {
    if (this.originValue.newMailCount > 0) this.publish({ newMailCount: 0 });
  }

  override deactivate(): void {
    super.deactivate();
    this.#queue.dispose();
  }

  protected initLoad(): void {
    this.enqueueNextPage();
  }

  protected override reloadSilently(): void {
    this.enqueueReload({ isSilence: true });
  }

  protected enqueueCheck(ids: ChangedIds): void {
    this.refreshUnlessHeld(() => this.#queue.enqueueCheck(ids));
  }

  /** Widens the next check to all loaded rows. */
  protected markStale(): void {
    this.#staleness.mark();
  }

  protected countNewMails(count: number): void {
    if (count > 0) this.publish({ newMailCount: this.originValue.newMailCount + count });
  }

  protected removeRows(ids: readonly string[], getMailId = this.#source.getItemId): void {
    const remove: PagesEdit<Item> = (pages) =>
      processRemoveByIdsForPages({ pages, ids, getMailId }).pages;
    this.editPendingRows(remove);
    const pages = remove(this.originValue.pages);
    if (pages === this.originValue.pages) return;

    // Removing the rows that two pages share would cut the chain and hide every later page.
    const remaining = remove(this.value.pages);
    const joined = this.#selectPages(pages);
    const isIntact = joined.length === pages.length && countItems(joined) === countItems(remaining);
    this.publish({ pages: isIntact ? pages : [remaining.flat()] });
  }

  protected override editStoredPages(edit: PagesEdit<Item>): void {
    const pages = edit(this.originValue.pages);
    if (pages !== this.originValue.pages) this.publish({ pages });
  }

  #handleUpdateEvent(update: ListUpdate): Promise<unknown> {
    if (update.type === 'checkNewMail') return this.#checkNewMail(update.ids);
    const { isSilence } = update;
    if (update.type === 'reload') return this.#handleReload(isSilence);
    return this.#loadPage({ fromStart: false, isSilence });
  }

  #handleReload(isSilence: boolean): Promise<unknown> {
    return isSilence ? this.#reread() : this.#loadPage({ fromStart: true });
  }

  #checkNewMail(ids: ChangedIds): Promise<unknown> {
    if (this.#staleness.isStale) return this.#reread();
    const changed = new Set(Object.values(ids).flat());
    return this.#reread({
      isChanged: (item) => changed.has(item.id) || changed.has(this.#source.getItemId(item)),
    });
  }

  #loadPage({
    fromStart,
    isSilence = false,
  }: {
    fromStart: boolean;
    isSilence?: boolean;
  }): Promise<EitherResult<undefined>> {
    if (!isSilence) this.publish({ isLoadingMore: true, loadingMoreError: undefined });
    const shownCount = fromStart ? 0 : countItems(this.value.pages);
    const keptPageCount = shownCount === 0 ? 0 : this.originValue.pages.length;
    const endRefresh = shownCount === 0 ? this.#staleness.beginRefresh() : undefined;
    const offset = Math.max(0, shownCount - OVERLAP_COUNT);
    const repeat = fromStart ? undefined : () => this.#queue.enqueueNextPage({ isSilence: true });

    return this.runLoad(async (isExpired, replay) => {
      /** Returns whether the page continued the list. A completed page replaces its snapshot. */
      const apply = (page: SourcePage<Item, Extra>, isLoadingMore: boolean) => {
        const kept = this.originValue.pages.slice(0, keptPageCount);
        const { pages, isJoined } = this.#joinPage(kept, replay(page.dataList), page.hasMore);
        this.publish({ ...describePage(page), pages, isLoadingMore });
        return isJoined;
      };
      const result = await loadListPage({
        read: (waitForComplete) =>
          this.#source.getPageData({
            offset,
            size: this.#windowSize,
            isExpired,
            waitForComplete,
            selectSource: fromStart && !waitForComplete,
          }),
        isExpired,
        onSnapshot: (page) => apply(page, true),
      });
      if (isExpired()) return ok();
      if (result.isErr()) {
        this.publish({ isLoadingMore: false, loadingMoreError: result.value });
        return result;
      }
      endRefresh?.();
      const isJoined = apply(result.value, false);
      // Requesting the same offset again would fail to join in the same way, for ever.
      return isJoined && !this.#staleness.isStale ? ok() : this.#reread({ grow: !isJoined });
    }, repeat);
  }

  #joinPage(pages: Pages<Item>, next: readonly Item[], hasMore: boolean) {
    const last = pages.at(-1);
    if (!last) return { pages: [next], isJoined: true };
    const tail = concatPages([last], [next], { ...this.#overlap, whichIsNewer: 'next' });
    const { overlapCount } = getListOverlapInfo(last, next, this.#overlap).nextListOverlap;
    const isJoined = overlapCount > 0 && (overlapCount < next.length || !hasMore);
    return { pages: [...pages.slice(0, -1), ...tail], isJoined };
  }

  /** Brings the loaded rows up to date without a loading state: all of them, or the changed ones. */
  #reread({
    isChanged,
    grow = false,
  }: {
    isChanged?: (item: Item) => boolean;
    grow?: boolean;
  } = {}): Promise<EitherResult<undefined>> {
    const rows = this.value.pages.flat();
    const added = grow || !this.originValue.hasMore ? this.#pageSize : 0;
    const count = Math.min(Math.max(rows.length + added, this.#windowSize), maxReloadedRows);
    const endRefresh = this.#staleness.beginRefresh();

    return this.runLoad(async (isExpired, replay) => {
      const reader = (selectsSource: boolean) => this.#createReader(isExpired, selectsSource);
      const patched = isChanged
        ? await rereadChangedRows(reader(false), rows, isChanged, this.#windowSize)
        : ok(undefined);
      // A failed check gets a second chance here. What is shown stays with its source: without a connection,
      // the search on this computer would replace all that the service has found.
      const page = patched.isOk() ? patched.value : undefined;
      const result = page ? ok(page) : await rereadFromTop(reader(rows.length === 0), count);

      if (isExpired()) return ok();
      if (result.isErr()) {
        this.publish({ isLoadingMore: false, loadingMoreError: result.value });
        return result;
      }
      endRefresh();
      const fresh = replay(result.value.dataList);
      const shown = this.value.pages.flat();
      const isCutShort = !page && result.value.hasMore && shown.length > maxReloadedRows;
      const tail = isCutShort ? rowsAfter(shown, fresh, this.#source.getItemId) : [];
      const pages = [reuseUnchangedRows(shown, fresh, this.#source.getItemId).concat(tail)];
      this.publish({ ...describePage(result.value), pages, isLoadingMore: false });
      return ok();
    });
  }

  #createReader(
    isExpired: () => boolean,
    selectsSource: boolean,
  ): RowReader<Item, SourcePage<Item, Extra>> {
    return {
      ...this.#overlap,
      read: (offset, size) =>
        loadListPage({
          isExpired,
          read: (waitForComplete) => {
            const selectSource = selectsSource && offset === 0 && !waitForComplete;
            return this.#source.getPageData({
              offset,
              size,
              waitForComplete,
              isExpired,
              selectSource,
            });
          },
        }),
    };
  }

  get #windowSize(): number {
    return this.#pageSize + OVERLAP_COUNT;
  }
}

function describePage<Extra>({ total, hasMore, extra }: SourcePage<unknown, Extra>) {
  return { total, hasMore, extra, loadingMoreError: undefined };
}
