import { BridgeFragment } from 'desktop-bridge';
import {
  type DispatchedEvent,
  type EventDispatcherContract,
  MainToRendererPushEventDispatcherEventName,
} from '#common/bridge/eventDispatcher.ts';
import { RuntimeGlobalDataAvailableEventName } from '#common/bridge/globalData.ts';
import { getLogger } from '../monitor/logger.ts';

const logger = getLogger('dispatchEventToRenderer');

/** Carries what happens to accounts in the main process to the pages. */
export function createEventDispatcher() {
  const fragment = new BridgeFragment<EventDispatcherContract>('mainToRendererEventDispatcher', {});

  return {
    fragment,
    /** Never fails: whatever the main process does goes on without its pages. */
    dispatchEventToRenderer(dispatched: DispatchedEvent): void {
      try {
        fragment.send(MainToRendererPushEventDispatcherEventName, dispatched);
      } catch (error) {
        const { eventName, accountId } = dispatched;
        const text = error instanceof Error ? error.message : String(error);
        logger.error(
          `dispatch event to renderer failed: eventName=${eventName} accountId=${accountId} error=${text}`,
        );
      }
    },
    /** Tells pages that an account has new start-up data. */
    dispatchRuntimeGlobalDataAvailable: (accountId: string): void =>
      fragment.send(RuntimeGlobalDataAvailableEventName, { accountId }),
  };
}
