/*
 * Lets the components below a provider share a single IntersectionObserver. Elements register a
 * callback through the context, and each entry is routed back to its element's callback through a
 * map. The observer is made at the first registration and disconnected when the provider unmounts.
 */
import { createContext, type ReactNode, useEffect, useState } from 'react';

type OnIntersection = (entry: IntersectionObserverEntry) => void;

export interface ElementObserver {
  registerIntersectionObserver(element: Element, callback: OnIntersection): void;
  unregisterIntersectionObserver(element: Element): void;
}

export const ObserverContext = createContext<ElementObserver | null>(null);

function createElementObserver(): ElementObserver & { disconnect(): void } {
  const callbacks = new Map<Element, OnIntersection>();
  let observer: IntersectionObserver | undefined;
  return {
    registerIntersectionObserver(element, callback) {
      // An element has one callback: registering it again replaces the earlier one.
      callbacks.set(element, callback);
      if (typeof IntersectionObserver !== 'function') return;
      observer ??= new IntersectionObserver((entries) => {
        // An entry still queued for an element that has been unregistered meanwhile finds no
        // callback and is dropped.
        for (const entry of entries) callbacks.get(entry.target)?.(entry);
      });
      observer.observe(element);
    },
    unregisterIntersectionObserver(element) {
      observer?.unobserve(element);
      callbacks.delete(element);
    },
    disconnect: () => observer?.disconnect(),
  };
}

/** One observer for all elements inside that want to know whether they are in sight. */
export function ObserverProvider({ children }: { children: ReactNode }) {
  const [observer] = useState(createElementObserver);
  useEffect(() => () => observer.disconnect(), [observer]);
  return <ObserverContext value={observer}>{children}</ObserverContext>;
}
