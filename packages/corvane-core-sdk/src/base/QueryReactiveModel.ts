import type { EitherResult } from 'corvane-err-utils';
import { LoadingModel, type LoadState } from './LoadingModel.ts';

export type QueryValue<Data> = Data & LoadState;

export interface QueryOptions<Data> {
  /** The data before the first response. */
  empty: Data;
  fetch(): Promise<EitherResult<Data>>;
  /** Subscribes to whatever makes the data stale. Returns an unsubscribe function. */
  startReactive?(reload: () => void): () => void;
}

/** The response of one request, which is sent at once. */
export class QueryReactiveModel<Data extends object> extends LoadingModel<Data> {
  protected readonly fetch: () => Promise<EitherResult<Data>>;

  constructor({ empty, fetch, startReactive }: QueryOptions<Data>) {
    super({ initValue: { ...empty, isLoading: true } });
    this.fetch = fetch;
    if (startReactive) {
      this.addCleanup(startReactive(() => void this.reload()));
      this.followFailedWrites();
    }
    void this.load();
  }
}
