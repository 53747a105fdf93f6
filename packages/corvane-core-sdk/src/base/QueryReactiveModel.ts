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
  /** The latest load, until its response has arrived. */
  protected runningLoad: Promise<unknown> | undefined;
  private readonly options: QueryOptions<Data>;
  private readonly versions = new VersionMutex();
  private readonly stopReactive: (() => void) | undefined;

  constructor(options: QueryOptions<Data>) {
    super({ initValue: { ...options.empty, isLoading: true } });
    this.options = options;
    this.stopReactive = options.startReactive?.(() => void this.reload());
    void this.load();
  }

  /** With `isSilence`, the model does not report that it is loading. */
  async reload({ isSilence = false } = {}): Promise<void> {
    if (!isSilence) this.setValue({ ...this.value, isLoading: true });
    await this.load();
  }

  deactivate(): void {
    this.stopReactive?.();
  }

  /** An overtaken response changes nothing, but its outcome is still returned. */
  protected load(): Promise<EitherResult<undefined>> {
    const ticket = this.versions.update();
    const load = this.options.fetch().then((result) => {
      if (!ticket.isExpired()) {
        this.runningLoad = undefined;
        this.setValue(
          result.isOk()
            ? { ...result.value, isLoading: false }
            : { ...this.fallback(), isLoading: false, error: result.value },
        );
      }
      return result.applyOnOk(() => undefined);
    });
    this.runningLoad = load;
    return load;
  }

  protected fallback(): Data {
    return this.options.clearsOnError ? this.options.empty : this.value;
  }
}
