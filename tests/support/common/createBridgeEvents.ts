/*
 * Keeps a page's listeners in sets keyed by namespace and event name: `on` adds one and then calls
 * `subscribe`, and `emit` calls those of one event.
 */
import type { BridgeProvider } from 'desktop-bridge';

/** The event half of a page's bridge provider. */
export function createBridgeEvents(subscribe: (namespace: string, eventName: string) => void) {
  const listeners = new Map<string, Set<(...args: unknown[]) => void>>();

  const on: BridgeProvider['on'] = (namespace, eventName, listener) => {
    const key = `${namespace}/${eventName}`;
    const ofEvent = listeners.get(key) ?? new Set();
    listeners.set(key, ofEvent.add(listener));
    subscribe(namespace, eventName);
    return () => ofEvent.delete(listener);
  };

  function emit(namespace: string, eventName: string, ...args: unknown[]): void {
    // Loops over a copy, so a listener that `on` adds meanwhile waits for the next event.
    for (const listener of [...(listeners.get(`${namespace}/${eventName}`) ?? [])]) {
      listener({ namespace, eventName }, ...args);
    }
  }

  return { on, emit };
}
