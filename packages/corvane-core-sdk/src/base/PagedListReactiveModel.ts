import type { BasicError, EitherResult } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';

export interface PagedListValue<Entry> {
  entries: readonly Entry[];
  /** Absent before the first response. */
  total?: number;
  hasMore: boolean;
  nextCursor?: string;
  isLoading: boolean;
  error?: BasicError;
}

/** A list pages either by `total` and offset, or by `hasMore` and `nextCursor`. */
type Page<Entry> = Pick<PagedListValue<Entry>, 'entries' | 'total' | 'nextCursor'> & {
  hasMore?: boolean;
};

export interface PagedListOptions<Entry> {
  /**
   * `missingCount` is how many entries a silent reload still has to fetch. Larger pages than usual
   * then save requests.
   */
  fetchPage(position: {
    offset: number;
    cursor?: string;
    missingCount: number;
  }): Promise<EitherResult<Page<Entry>>>;
  /** `hasMore` before the first response; true by default. */
  initialHasMore?: boolean;
  /** The list never loads. */
  isIdle?: boolean;
  /** Called when a response brings a new total. */
  onTotalChange?(total: number): void;
}

/** A list that loads its first page at once. `Extra` holds the fields that a subclass adds. */
export class PagedListReactiveModel<Entry, Extra = unknown> extends ReactiveModel<
  PagedListValue<Entry> & Partial<Extra>
> {
  private readonly options: PagedListOptions<Entry>;
  private readonly versions = new VersionMutex();
  /** What a failed reload puts back after it has emptied the list. */
  private beforeReload: Partial<PagedListValue<Entry>> | undefined;
  /** No reload has succeeded since one began: the entries are stale, their count no valid offset. */
  private isOutdated = false;

  constructor(options: PagedListOptions<Entry>) {
    const extra: Partial<Extra> = {};
    const hasMore = options.initialHasMore ?? true;
    super({ initValue: { ...extra, entries: [], hasMore, isLoading: !options.isIdle } });
    this.options = options;
    if (!options.isIdle) void this.load({ entries: [] });
  }

  /** Loads the next page, or retries the page or reload that failed. */
  async loadMore(): Promise<void> {
    const { isLoading, hasMore, error } = this.value;
    if (this.options.isIdle || isLoading || !(hasMore || error)) return;
    if (this.isOutdated) return this.reload({ isSilence: true });
    this.patch({ isLoading: true });
    await this.load(this.value);
  }

  /** With `isSilence`, the entries stay until as many have been fetched again. */
  async reload({ isSilence = false } = {}): Promise<void> {
    if (this.options.isIdle) return;
    const { entries, total, hasMore, nextCursor } = this.value;
    this.isOutdated = true;
    if (isSilence) {
      this.patch({ isLoading: true });
      return this.load({ entries: [] }, entries.length);
    }
    this.beforeReload ??= { entries, total, hasMore, nextCursor };
    const emptied = { entries: [], total: undefined, hasMore: true, nextCursor: undefined };
    this.patch({ ...emptied, isLoading: true });
    await this.load({ entries: [] });
  }

  deactivate(): void {
    // Only subclasses subscribe to anything.
  }

  protected patch(changes: Partial<PagedListValue<Entry>> | Partial<Extra>): void {
    this.setValue({ ...this.value, ...changes });
  }

  private async load(held: Page<Entry>, minimumCount = 0): Promise<void> {
    const ticket = this.versions.update();
    const offset = held.entries.length;
    const missingCount = Math.max(0, minimumCount - offset);
    const result = await this.options.fetchPage({ offset, cursor: held.nextCursor, missingCount });
    if (ticket.isExpired()) return;
    if (result.isErr()) {
      const { beforeReload } = this;
      this.beforeReload = undefined;
      this.patch({ ...beforeReload, isLoading: false, error: result.value });
      return;
    }
    const { total, nextCursor } = result.value;
    const entries = [...held.entries, ...result.value.entries];
    // An empty page ends the list whatever its total says, or paging would never stop.
    const hasMore =
      entries.length > offset && (result.value.hasMore ?? entries.length < (total ?? 0));
    if (hasMore && entries.length < minimumCount) {
      return this.load({ entries, nextCursor }, minimumCount);
    }
    const isNewTotal = total !== undefined && total !== this.value.total;
    this.isOutdated = false;
    this.beforeReload = undefined;
    this.patch({ entries, total, hasMore, nextCursor, isLoading: false, error: undefined });
    if (isNewTotal) this.options.onTotalChange?.(total);
  }
}
