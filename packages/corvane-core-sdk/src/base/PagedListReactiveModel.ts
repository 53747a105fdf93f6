import { type EitherResult, ok } from 'corvane-err-utils';
import { LoadingModel, type LoadState } from './LoadingModel.ts';

interface PagedList<Entry> {
  entries: readonly Entry[];
  /** Absent before the first response. */
  total?: number;
  hasMore: boolean;
  nextCursor?: string;
}

export type PagedListValue<Entry> = PagedList<Entry> & LoadState;

/** A list pages either by `total` and offset, or by `hasMore` and `nextCursor`. */
type Page<Entry> = Omit<PagedList<Entry>, 'hasMore'> & { hasMore?: boolean };

interface PagePosition<Entry> {
  /** The entries before the page. */
  held: readonly Entry[];
  offset: number;
  cursor?: string;
  /**
   * How many entries a silent reload still has to fetch. Larger pages than usual then save
   * requests.
   */
  missingCount: number;
}

export interface PagedListOptions<Entry, Extra = unknown> {
  fetchPage(position: PagePosition<Entry>): Promise<EitherResult<Page<Entry> & Partial<Extra>>>;
  /** `hasMore` before the first response; true by default. */
  initialHasMore?: boolean;
  /** The list never loads. */
  isIdle?: boolean;
  /** A silent reload fetches the first page only, not as many entries as there were. */
  reloadsFirstPageOnly?: boolean;
  /** Called when a response brings a new total. */
  onTotalChange?(total: number): void;
}

/** A service that filters each page may have nothing to show for a while, but hardly for so long. */
const maxEmptyPages = 20;

const noEntries = { entries: [], total: undefined, hasMore: true, nextCursor: undefined };

/** A list that loads its first page at once. `Extra` holds the fields that a subclass adds. */
export class PagedListReactiveModel<
  Entry,
  Extra = unknown,
  Shown = PagedListValue<Entry> & Partial<Extra>,
> extends LoadingModel<PagedList<Entry> & Partial<Extra>, Shown> {
  readonly #options: PagedListOptions<Entry, Extra>;
  /** What a failed reload puts back after it has emptied the list. */
  #beforeReload: PagedList<Entry> | undefined;
  /** No reload has succeeded since one began: the entries are stale, their count no valid offset. */
  #isOutdated = false;
  /** Whether a reload leaves only the first page. */
  #returnsToStart = false;

  /** `modelTransformer` is for a list whose readers know its fields under other names. */
  constructor(
    options: PagedListOptions<Entry, Extra>,
    modelTransformer?: (list: PagedListValue<Entry> & Partial<Extra>) => Shown,
  ) {
    const extra: Partial<Extra> = {};
    const { initialHasMore: hasMore = true, isIdle = false } = options;
    super({ initValue: { ...extra, entries: [], hasMore, isLoading: !isIdle }, modelTransformer });
    this.#options = options;
    if (isIdle) return;
    this.followFailedWrites();
    void this.load();
  }

  /** Loads the next page, or retries the page or reload that failed. */
  async loadMore({ isSilence = false } = {}): Promise<EitherResult<undefined>> {
    // Beside an error runs only a silent retry, which the user's own replaces.
    const isReloading = () => this.#isOutdated && !this.#beforeReload && !this.originValue.error;
    while (isReloading() && this.runningLoad) await this.runningLoad;
    const { isLoading, hasMore, error } = this.originValue;
    if (this.#options.isIdle || isLoading || !(hasMore || error)) return ok();
    if (!isSilence) this.patch({ isLoading: true, error: undefined });
    return this.#isOutdated
      ? this.load()
      : this.load((isExpired) => this.#fetchAfter(this.originValue, 0, isExpired));
  }

  /** With `isSilence`, the entries stay until as many have been fetched again. */
  override async reload({ isSilence = false } = {}): Promise<EitherResult<undefined>> {
    if (this.#options.isIdle) return ok();
    this.#isOutdated = true;
    // The user may be editing an entry far down, such as the name that was just refused.
    this.#returnsToStart = Boolean(this.#options.reloadsFirstPageOnly) && !this.isUnasked;
    if (!isSilence) {
      const { entries, total, hasMore, nextCursor } = this.originValue;
      this.#beforeReload ??= { entries, total, hasMore, nextCursor };
    }
    const emptied = isSilence ? undefined : noEntries;
    const isLoading = !this.isUnasked;
    this.patch({ ...this.originValue, ...emptied, isLoading, error: undefined });
    return this.load();
  }

  /** For entries that the service has removed. An empty list with further pages loads the next. */
  protected removeEntries(isRemoved: (entry: Entry) => boolean): void {
    const { entries, total, hasMore } = this.originValue;
    const kept = entries.filter((entry) => !isRemoved(entry));
    const removedCount = entries.length - kept.length;
    if (removedCount > 0) {
      this.patch({ ...this.originValue, entries: kept, total: total && total - removedCount });
    }
    // A running page was counted before the removal, and would skip or revive entries.
    if (this.runningLoad || (kept.length === 0 && hasMore)) void this.reload({ isSilence: true });
  }

  /** Keeps the pages that have been loaded. */
  protected override retry(options?: { isSilence: boolean }): void {
    void this.loadMore(options);
  }

  protected override fetch(isExpired: () => boolean) {
    const { entries } = this.originValue;
    const wantedCount = this.#returnsToStart ? 0 : entries.length;
    return this.#fetchAfter({ entries: [] }, wantedCount, isExpired);
  }

  protected override onLoaded({ total: previousTotal }: PagedList<Entry>): void {
    this.#isOutdated = false;
    this.#beforeReload = undefined;
    const { total } = this.originValue;
    if (total !== undefined && total !== previousTotal) this.#options.onTotalChange?.(total);
  }

  protected override getDataAfterFailure() {
    const { originValue } = this;
    const beforeReload = this.#beforeReload;
    this.#beforeReload = undefined;
    return { ...originValue, ...beforeReload };
  }

  async #fetchAfter(
    { entries: held, nextCursor: cursor }: Page<Entry>,
    wantedCount: number,
    isExpired: () => boolean,
    emptyPageCount = 0,
  ): Promise<EitherResult<PagedList<Entry> & Partial<Extra>>> {
    const offset = held.length;
    const missingCount = Math.max(0, wantedCount - offset);
    const page = await this.#options.fetchPage({ held, offset, cursor, missingCount });
    if (page.isErr()) return page;
    const { total, nextCursor } = page.value;
    const entries = [...held, ...page.value.entries];
    const isEmpty = entries.length === offset;
    // Without a new cursor, an empty page ends the list whatever else it says, or paging would never stop.
    const canGoOn = !isEmpty || (nextCursor !== cursor && emptyPageCount < maxEmptyPages);
    const hasMore = canGoOn && (page.value.hasMore ?? entries.length < (total ?? 0));
    // Views load more when they are scrolled to a new end.
    if (hasMore && (isEmpty || entries.length < wantedCount) && !isExpired()) {
      const emptyCount = isEmpty ? emptyPageCount + 1 : 0;
      return this.#fetchAfter({ entries, nextCursor }, wantedCount, isExpired, emptyCount);
    }
    return ok({ ...page.value, entries, total, hasMore, nextCursor });
  }
}
