import type { RuntimeGlobalDataAvailableEventName } from './globalData.ts';

/** An event of the main process for everything in a page that belongs to one account. */
export interface DispatchedEvent {
  eventName: string;
  event: unknown;
  accountId: string;
}

/** The event that carries all others. */
export const MainToRendererPushEventDispatcherEventName =
  'MainToRendererPushEventDispatcherEventName';

/** What happens to accounts, as the pages' own events. */
export interface EventDispatcherContract {
  methods: Record<never, never>;
  events: {
    [MainToRendererPushEventDispatcherEventName]: [event: DispatchedEvent];
    [RuntimeGlobalDataAvailableEventName]: [account: { accountId: string }];
  };
}
