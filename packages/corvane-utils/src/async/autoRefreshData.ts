import { type EitherResult, err, ok } from 'corvane-err-utils';
import { observable, type ReadonlyObservable, VersionMutex } from '../observable/index.ts';
import { startTimer } from './startTimer.ts';

const shortestIntervalMs = 1000;

export interface AutoRefreshData<T> {
  /** The outcome of the latest refresh; nothing while the data loads. */
  data: ReadonlyObservable<EitherResult<T> | undefined>;
  /** Fetches again. In silence, the present data stays until the new has arrived. */
  refresh: (options: { silence: boolean }) => Promise<void>;
  dispose: () => void;
}

/**
 * Holds data that expires, and fetches it again in time. This client uses a `QueryReactiveModel`.
 */
export function createAutoRefreshData<T>(
  fetcher: () => Promise<EitherResult<{ data: T; expireInMs?: number }>>,
): AutoRefreshData<T> {
  const data = observable<EitherResult<T> | undefined>(undefined);
  const mutex = new VersionMutex();
  let intervalMs: number | undefined;
  let nextRefreshAt = 0;
  let cancelNextRefresh: (() => void) | undefined;
  let isDisposed = false;

  function planRefresh(at: number) {
    nextRefreshAt = at;
    cancelNextRefresh = startTimer(() => void refresh({ silence: true }), at - Date.now());
  }

  async function refresh({ silence }: { silence: boolean }) {
    cancelNextRefresh?.();
    if (isDisposed) return;
    if (!silence) {
      data.setValue(undefined);
      intervalMs = undefined;
    }
    const ticket = mutex.update();
    const result = await fetcher();
    if (ticket.isExpired() || isDisposed) return;

    if (result.isOk()) {
      const { expireInMs } = result.value;
      intervalMs = expireInMs ? Math.max(expireInMs, shortestIntervalMs) : undefined;
      if (intervalMs) planRefresh(Date.now() + intervalMs);
      data.setValue(ok(result.value.data));
    } else if (data.getValue() === undefined) {
      data.setValue(err(result.value));
    } else if (intervalMs) {
      // The data may still be good for a while: query again when it ends, not sooner.
      planRefresh(nextRefreshAt > Date.now() ? nextRefreshAt : Date.now() + intervalMs);
    }
  }

  void refresh({ silence: false });
  return {
    data: { getValue: data.getValue, subscribe: data.subscribe },
    refresh,
    dispose() {
      isDisposed = true;
      cancelNextRefresh?.();
    },
  };
}
