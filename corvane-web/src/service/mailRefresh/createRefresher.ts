/*
 * Ties the incremental update service to a request client, a user's mail address and an abort
 * signal. The returned function asks the service for a refresh; events go to onEvent while the
 * refresh runs, and the outcome goes to onSyncFailedChange afterwards.
 */
import type { EventBus } from 'corvane-core-sdk/events';
import type { RequestClient } from 'corvane-request-routes';
import type { RuntimeStartupData } from '#common/bridge/globalData.ts';
import { IncrementUpdateService, type RefreshResult } from './IncrementUpdateService.ts';
import { mmsIncrement } from './mmsIncrement.ts';
import type { RefreshEvent } from './refreshEvents.ts';

export const DefaultHTTPPushTimeout = 60_000;

export interface RefreshOptions {
  requestClient: RequestClient;
  globalEventBus: Pick<EventBus, 'emit'>;
  globalData: Pick<RuntimeStartupData, 'environment' | 'userProfile'>;
  /** Told after every refresh whether it failed and is waiting for a retry. */
  onSyncFailedChange?: (failed: boolean) => void;
}

/** Returns a function that refreshes once. It resolves to nothing after `signal` was aborted. */
export function createRefresher(
  { requestClient, globalData, onSyncFailedChange }: RefreshOptions,
  onEvent: (event: RefreshEvent) => void,
  signal: AbortSignal,
): () => Promise<RefreshResult | undefined> {
  const service = new IncrementUpdateService({
    requestClient,
    mmsIncrementGenerator: mmsIncrement(requestClient, String(globalData.userProfile.email)),
    onReceiveEvent(event) {
      // An abort doesn't cancel a running request, so events that still arrive are dropped here.
      if (!signal.aborted) onEvent(event);
    },
  });
  return async () => {
    const result = await service.triggerRefresh();
    if (signal.aborted) return undefined;
    // A call during the cool-down also returns retryAfterMs, so the state stays failed until a
    // refresh succeeds.
    onSyncFailedChange?.(result.retryAfterMs !== undefined);
    return result;
  };
}
