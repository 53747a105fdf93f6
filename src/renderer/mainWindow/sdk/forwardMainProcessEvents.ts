import type { GlobalEvent } from 'corvane-core-sdk';
import { MainToRendererPushEventDispatcherEventName } from '#common/bridge/eventDispatcher.ts';
import { RuntimeGlobalDataAvailableEventName } from '#common/bridge/globalData.ts';
import { norvo } from '../../norvo.ts';
import type { AccountSdkController } from './createAccountSdkController.ts';

/** Delivers the main process's events to the SDK of their account. Returns a stop function. */
export function forwardMainProcessEvents(controller: AccountSdkController): () => void {
  const dispatcher = norvo.mainToRendererEventDispatcher;
  const stopEvents = dispatcher.on(
    MainToRendererPushEventDispatcherEventName,
    (_event, { accountId, eventName, event }) => {
      // The main process emits them on a bus of the same type; the bridge carries them untyped.
      const dispatched = { eventName, payload: event } as GlobalEvent;
      controller.getRunningSdk(accountId)?.eventBus.emit(dispatched.eventName, dispatched.payload);
    },
  );
  const stopStartupData = dispatcher.on(
    RuntimeGlobalDataAvailableEventName,
    (_event, { accountId }) => void controller.refreshStartupData(accountId),
  );
  return () => {
    stopEvents();
    stopStartupData();
  };
}
