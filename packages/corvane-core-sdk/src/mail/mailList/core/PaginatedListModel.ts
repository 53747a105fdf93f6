import { type EitherResult, ok } from 'corvane-err-utils';
import { loadListPage } from '../pages/loadListPage.ts';
import type { Pages, PagesEdit } from '../pages/types.ts';
import { type ListLoadState, ListModel } from './ListModel.ts';
import type { OffsetListOptions, OffsetSource, PageRead, SourcePage } from './OffsetSource.ts';
import { reuseUnchangedRows } from './reuseUnchangedRows.ts';

interface CachedPage<Item> {
  data: readonly Item[];
  hasMore: boolean;
  /** Kept only to be shown until its reload arrives. */
  isStale?: boolean;
}

interface PagerState extends ListLoadState {
  /** Counts from 1. */
  currentPageNumber: number;
  total?: number;
  hasInited: boolean;
  newMailCount: number;
}

interface StoredState<Item, Extra> extends PagerState {
  pages: ReadonlyMap<number, CachedPage<Item>>;
  extra: Extra;
}

export type PaginatedListValue<Item, Extra> = PagerState &
  Extra & {
    currentPageData: readonly Item[];
    hasMorePage: boolean;
    /** Absent when the total is unknown or 0. */
    totalPages?: number;
    supportLastPage: boolean;
  };

const noRows: readonly never[] = [];

/** An offset-paged list that shows one numbered page at a time and caches those visited. */
export abstract class PaginatedListModel<Item, Extra> extends ListModel<
  Item,
  StoredState<Item, Extra>,
  PaginatedListValue<Item, Extra>
> {
  readonly #source: OffsetSource<Item, Extra>;
  readonly #pageSize: number;
  /** A silent load was requested during a visible one. */
  #pendingReload = false;

  constructor({ source, pageSize, initialExtra, reportsNewMail }: OffsetListOptions<Item, Extra>) {
    super({
      initValue: {
        pages: new Map(),
        currentPageNumber: 1,
        isLoadingMore: false,
        hasInited: false,
        newMailCount: 0,
        extra: initialExtra,
      },
      modelTransformer: ({ pages, extra, ...state }) => ({
        ...state,
        ...extra,
        currentPageData: pages.get(state.currentPageNumber)?.data ?? noRows,
        hasMorePage: pages.get(state.currentPageNumber)?.hasMore ?? false,
        totalPages: state.total ? Math.ceil(state.total / pageSize) : undefined,
        supportLastPage: state.total !== undefined,
        newMailCount: reportsNewMail ? state.newMailCount : 0,
      }),
    });
    this.#source = source;
    this.#pageSize = pageSize;
  }

  async goToPage(pageNumber: number): Promise<void> {
    const currentPageNumber = Math.max(1, pageNumber);
    this.publish({ currentPageNumber, loadingMoreError: undefined });
    const cached = this.originValue.pages.get(currentPageNumber);
    if (!cached?.data.length || cached.isStale) await this.reloadCurrentPage();
  }

  reload({ isSilence = false }: { isSilence?: boolean } = {}): Promise<void> {
    this.removeUnusedCacheData();
    return this.reloadCurrentPage({ isSilence });
  }

  reloadCurrentPage({ isSilence = false }: { isSilence?: boolean } = {}): Promise<void> {
    return this.loadPageData({ pageNumber: this.originValue.currentPageNumber, isSilence });
  }

  removeCacheAndReloadCurrentPage(): Promise<void> {
    this.removeUnusedCacheData();
    return this.reloadCurrentPage({ isSilence: true });
  }

  /** Keeps only the current page, which stays on display until it has been reloaded. */
  removeUnusedCacheData(): void {
    const { pages, currentPageNumber } = this.originValue;
    const current = pages.get(currentPageNumber);
    this.publish({
      pages: new Map(current && [[currentPageNumber, { ...current, isStale: true }]]),
    });
  }

  /** With `replaceSource`, a search starts over from a fresh source and forgets its other pages. */
  async loadPageData({
    pageNumber,
    isSilence = false,
    replaceSource = false,
  }: {
    pageNumber: number;
    isSilence?: boolean;
    replaceSource?: boolean;
  }): Promise<void> {
    if (isSilence && this.originValue.isLoadingMore) {
      this.#pendingReload = true;
      return;
    }
    if (!isSilence) this.publish({ isLoadingMore: true, loadingMoreError: undefined });
    await this.#fetchPage(pageNumber, { isSilence, replaceSource });
    if (this.#pendingReload && !this.originValue.isLoadingMore) {
      this.#pendingReload = false;
      this.refreshUnlessHeld();
    }
  }

  /** Reads one page without changing the value. */
  getPageData(read: PageRead) {
    return this.#source.getPageData(read);
  }

  clearNewMailCount(): void {
    if (this.originValue.newMailCount > 0) this.publish({ newMailCount: 0 });
  }

  protected initLoad(): void {
    void this.reloadCurrentPage();
  }

  protected override reloadSilently(): void {
    void this.removeCacheAndReloadCurrentPage();
  }

  protected countNewMails(count: number): void {
    if (count > 0) this.publish({ newMailCount: this.originValue.newMailCount + count });
  }

  protected get cachedPages(): Pages<Item> {
    return [...this.originValue.pages.values()].map(({ data }) => data);
  }

  /** Each page is edited by itself, because a mail may be cached on two of them. */
  protected override editStoredPages(edit: PagesEdit<Item>): void {
    let pages: Map<number, CachedPage<Item>> | undefined;
    for (const [pageNumber, page] of this.originValue.pages) {
      const [data = page.data] = edit([page.data]);
      if (data === page.data) continue;
      pages ??= new Map(this.originValue.pages);
      pages.set(pageNumber, { ...page, data });
    }
    if (pages) this.publish({ pages });
  }

  #fetchPage(
    pageNumber: number,
    { isSilence, replaceSource }: { isSilence: boolean; replaceSource: boolean },
  ): Promise<EitherResult<undefined>> {
    let showsError = !isSilence;

    return this.runLoad(async (isExpired, replay) => {
      const apply = (page: SourcePage<Item, Extra>, isLoadingMore: boolean) => {
        const pages = new Map(replaceSource ? [] : this.originValue.pages);
        const oldRows = pages.get(pageNumber)?.data ?? [];
        const data = reuseUnchangedRows(oldRows, replay(page.dataList), this.#source.getItemId);
        this.publish({
          ...(replaceSource && { currentPageNumber: pageNumber, newMailCount: 0 }),
          ...(!isLoadingMore && { loadingMoreError: undefined }),
          pages: pages.set(pageNumber, { data, hasMore: page.hasMore }),
          total: page.total,
          extra: page.extra,
          hasInited: true,
          isLoadingMore,
        });
      };
      const result = await loadListPage({
        read: (waitForComplete) =>
          this.#source.getPageData({
            offset: (pageNumber - 1) * this.#pageSize,
            size: this.#pageSize,
            isExpired,
            waitForComplete,
            selectSource: replaceSource && !waitForComplete,
          }),
        isExpired,
        onSnapshot(page) {
          showsError = true;
          apply(page, true);
        },
      });
      if (isExpired()) return ok();
      if (result.isErr()) {
        // A search that starts over shows its old page until then.
        const isShown = replaceSource || pageNumber === this.originValue.currentPageNumber;
        this.publish({
          isLoadingMore: false,
          ...(showsError && isShown && { loadingMoreError: result.value }),
        });
        return result;
      }
      apply(result.value, false);
      await this.#leavePageBeyondEnd(pageNumber, result.value);
      return ok();
    });
  }

  /** Deleting the rows of the last page removes the page itself. */
  async #leavePageBeyondEnd(pageNumber: number, page: SourcePage<Item, Extra>): Promise<void> {
    const isBeyondEnd = page.dataList.length === 0 && !page.hasMore && pageNumber > 1;
    if (!isBeyondEnd || pageNumber !== this.originValue.currentPageNumber) return;
    const lastPage = Math.ceil((page.total ?? Number.POSITIVE_INFINITY) / this.#pageSize);
    this.removeUnusedCacheData();
    await this.goToPage(Math.min(pageNumber - 1, lastPage));
  }
}
