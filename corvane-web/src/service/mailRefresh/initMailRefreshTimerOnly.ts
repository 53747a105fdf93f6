import { createCountDown } from 'corvane-utils';
import { createRefresher, DefaultHTTPPushTimeout, type RefreshOptions } from './createRefresher.ts';

/**
 * Starts a refresh loop without push. Returns a function that stops it. This client has push, and
 * uses `initMailRefresh`.
 */
export function initMailRefreshTimerOnly(options: RefreshOptions): () => void {
  const lifecycle = new AbortController();
  const countDown = createCountDown();
  const refresh = createRefresher(
    options,
    ({ eventName, payload }) => options.globalEventBus.emit(eventName, payload),
    lifecycle.signal,
  );

  async function tick(): Promise<void> {
    const result = await refresh();
    if (!result) return;
    countDown.start(result.retryAfterMs ?? result.nextRefreshTime ?? DefaultHTTPPushTimeout, tick);
  }

  void tick();
  return () => {
    lifecycle.abort();
    countDown.stop();
  };
}
