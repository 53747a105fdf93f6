import type { BasicError, EitherResult } from 'corvane-err-utils';
import { debounceAsyncCall } from '../async/debounceAsyncCall.ts';
import { VersionMutex } from '../observable/index.ts';
import { ReactiveModel } from './reactiveModel.ts';

/** One page of a list, which knows how to get the next one. */
export interface ListPage<T> {
  data: readonly T[];
  /** The number of items of the whole list. */
  total?: number;
  loadMore?: ListRequest<T>;
}

export type ListRequest<T> = () => Promise<EitherResult<ListPage<T>>>;

export interface LoadedList<T> {
  isLoading: boolean;
  /** The items loaded so far. */
  data?: readonly T[];
  total?: number;
  /** Loads the next page into the model, where there is one. */
  loadMore?: () => Promise<void>;
  error?: BasicError;
}

export interface SimpleListReactiveModelOptions<T> {
  getList: ListRequest<T>;
  /** Subscribes to whatever should trigger a reload. Returns an unsubscribe function. */
  startReactive?: () => () => void;
}

/**
 * A list that grows page by page. Its owner starts the first load. This client's lists extend
 * `PagedListReactiveModel` of the core SDK.
 */
export class SimpleListReactiveModel<T> extends ReactiveModel<LoadedList<T>> {
  readonly #getList: ListRequest<T>;
  readonly #stopReactive: (() => void) | undefined;
  readonly #mutex = new VersionMutex();

  constructor({ getList, startReactive }: SimpleListReactiveModelOptions<T>) {
    super({ initValue: { isLoading: true } });
    this.#getList = getList;
    this.#stopReactive = startReactive?.();
  }

  /** Loads the first page again; in silence, the present items stay until it is here. */
  async reload({ silent = false }: { silent?: boolean } = {}): Promise<void> {
    const { isLoading, data } = this.originValue;
    this.setValue(silent ? { isLoading, data } : { isLoading: true });
    await this.loadData();
  }

  /** Loads one page: the first one in place of all items, or the next one behind them. */
  async loadData({
    isLoadMore = false,
    request = this.#getList,
  }: {
    isLoadMore?: boolean;
    request?: ListRequest<T>;
  } = {}): Promise<void> {
    const ticket = this.#mutex.update();
    const result = await request();
    if (ticket.isExpired()) return;

    const { data: present = [], total, loadMore } = this.originValue;
    if (result.isOk()) {
      const page = result.value;
      this.setValue({
        isLoading: false,
        data: isLoadMore ? [...present, ...page.data] : page.data,
        total: page.total,
        loadMore: page.loadMore && this.#createLoadMore(page.loadMore),
      });
    } else if (isLoadMore) {
      this.setValue({ isLoading: false, data: present, total, loadMore, error: result.value });
    } else {
      this.setValue({ isLoading: false, error: result.value });
    }
  }

  override deactivate(): void {
    this.#stopReactive?.();
  }

  /** The next page belongs to the items in front of it: once they are replaced, it is void. */
  #createLoadMore(request: ListRequest<T>): () => Promise<void> {
    const load = debounceAsyncCall({
      asyncFn: () => this.loadData({ isLoadMore: true, request }),
    });
    const loadMore = async () => {
      if (this.originValue.loadMore === loadMore) await load();
    };
    return loadMore;
  }
}
