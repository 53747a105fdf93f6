import type { BasicError, EitherResult } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';

export type QueryValue<Data> = Data & { isLoading: boolean; error?: BasicError };

interface QueryOptions<Data> {
  /** The data before the first response. */
  empty: Data;
  fetch(): Promise<EitherResult<Data>>;
  /** By default a failed load keeps the previous data. */
  clearsOnError?: boolean;
  /** Subscribes to whatever makes the data stale. Returns an unsubscribe function. */
  startReactive?(reload: () => void): () => void;
}

/** The response of one request: fetched at once, and kept while it is fetched again. */
export class QueryReactiveModel<Data extends object> extends ReactiveModel<QueryValue<Data>> {
  private readonly options: QueryOptions<Data>;
  private readonly versions = new VersionMutex();
  private readonly stopReactive: (() => void) | undefined;

  constructor(options: QueryOptions<Data>) {
    super({ initValue: { ...options.empty, isLoading: true } });
    this.options = options;
    this.stopReactive = options.startReactive?.(() => void this.reload());
    void this.reload({ isSilence: true });
  }

  /** With `isSilence`, the model does not report that it is loading. */
  async reload({ isSilence = false } = {}): Promise<void> {
    const { empty, fetch, clearsOnError } = this.options;
    if (!isSilence) this.setValue({ ...this.value, isLoading: true });
    const ticket = this.versions.update();
    const result = await fetch();
    if (ticket.isExpired()) return;
    this.setValue(
      result.isOk()
        ? { ...result.value, isLoading: false }
        : { ...(clearsOnError ? empty : this.value), isLoading: false, error: result.value },
    );
  }

  deactivate(): void {
    this.stopReactive?.();
  }
}
