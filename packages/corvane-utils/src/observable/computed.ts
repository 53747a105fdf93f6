/*
 * Recomputes the derived value on each read and follows the source only while there are listeners,
 * through one shared subscription.
 */
import type { ReadonlyObservable } from './observable.ts';

/**
 * Derives a value from an observable one; listeners are only called when the derived value changes.
 */
export function computed<S, T>(
  source: ReadonlyObservable<S>,
  compute: (value: S) => T,
): ReadonlyObservable<T> {
  const getValue = () => compute(source.getValue());
  const listeners = new Set<() => void>();
  let leaveSource: (() => void) | undefined;

  function followSource(): () => void {
    // The baseline is taken anew whenever following starts, so changes made while nobody listened
    // are not reported later. Values are compared by identity.
    let lastSeen = getValue();
    return source.subscribe(() => {
      const next = getValue();
      if (next === lastSeen) return;
      lastSeen = next;
      for (const listener of listeners) listener();
    });
  }

  return {
    getValue,
    subscribe(listener) {
      listeners.add(listener);
      leaveSource ??= followSource();
      return () => {
        listeners.delete(listener);
        if (listeners.size > 0) return;
        leaveSource?.();
        leaveSource = undefined;
      };
    },
  };
}
