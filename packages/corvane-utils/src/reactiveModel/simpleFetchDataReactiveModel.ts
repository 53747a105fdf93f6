import type { BasicError, EitherResult } from 'corvane-err-utils';
import { VersionMutex } from '../observable/index.ts';
import { ReactiveModel } from './reactiveModel.ts';

export interface FetchedData<T> {
  isLoading: boolean;
  value?: T;
  error?: BasicError;
}

export interface SimpleFetchDataReactiveModelOptions<T> {
  fetch: () => Promise<EitherResult<T>>;
  /** Subscribes to whatever should trigger a reload. Returns an unsubscribe function. */
  startReactive?: () => () => void;
}

/**
 * Fetches one record when it is created, and again when it is told to. This client's models extend
 * `QueryReactiveModel` of the core SDK.
 */
export class SimpleFetchDataReactiveModel<T> extends ReactiveModel<FetchedData<T>> {
  readonly #fetch: () => Promise<EitherResult<T>>;
  readonly #stopReactive: (() => void) | undefined;
  readonly #mutex = new VersionMutex();

  constructor({ fetch, startReactive }: SimpleFetchDataReactiveModelOptions<T>) {
    super({ initValue: { isLoading: true } });
    this.#fetch = fetch;
    this.#stopReactive = startReactive?.();
    void this.reload();
  }

  /** Fetches again; only in silence does the present data stay until the response is here. */
  async reload({ isSilent = false }: { isSilent?: boolean } = {}): Promise<void> {
    if (!isSilent) this.setValue({ isLoading: true });
    const ticket = this.#mutex.update();
    const result = await this.#fetch();
    if (ticket.isExpired()) return;
    this.setValue(
      result.isOk()
        ? { isLoading: false, value: result.value }
        : { isLoading: false, error: result.value },
    );
  }

  override deactivate(): void {
    this.#stopReactive?.();
  }
}
