import type { GlobalEventName } from './eventNames.ts';
import type { GlobalEvents } from './globalEvents.ts';

export type GlobalEventListener<Name extends GlobalEventName> = (
  payload: GlobalEvents[Name],
) => void;
export type GlobalEventListeners = { [Name in GlobalEventName]?: GlobalEventListener<Name> };

/** Carries the changes of one account from operations and the service to its models. */
export interface EventBus {
  /** Calls the listeners synchronously, in the order of registration. Never throws. */
  emit<Name extends GlobalEventName>(name: Name, payload: GlobalEvents[Name]): void;
  /** Returns an unsubscribe function. */
  on<Name extends GlobalEventName>(name: Name, listener: GlobalEventListener<Name>): () => void;
  off<Name extends GlobalEventName>(name: Name, listener: GlobalEventListener<Name>): void;
  /** Registers several listeners and returns one function that removes them all. */
  subscribe(listeners: GlobalEventListeners): () => void;
}

type AnyListener = (payload: never) => void;

export function createEventBus(): EventBus {
  const listenersByName = new Map<string, Set<AnyListener>>();

  function off(name: string, listener: AnyListener) {
    listenersByName.get(name)?.delete(listener);
  }

  function on(name: string, listener: AnyListener) {
    listenersByName.set(name, (listenersByName.get(name) ?? new Set()).add(listener));
    return () => off(name, listener);
  }

  return {
    on,
    off,
    subscribe(listeners) {
      const removals = Object.entries(listeners).map(
        ([name, listener]) => listener && on(name, listener),
      );
      return () => {
        for (const remove of removals) remove?.();
      };
    },
    emit(name, payload) {
      const listeners = listenersByName.get(name);
      if (!listeners) return;
      // A model created by a listener must not receive the event that led to its creation.
      for (const listener of [...listeners]) {
        if (!listeners.has(listener)) continue;
        try {
          listener(payload as never);
        } catch (error) {
          console.error(`A listener of ${name} failed`, error);
        }
      }
    },
  };
}
