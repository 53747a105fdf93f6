/** A value that changes over time, as its readers see it: only its owner can set it. */
export interface ReadonlyObservable<T> {
  getValue: () => T;
  /** Calls the listener after each change. Returns an unsubscribe function, which is idempotent. */
  subscribe: (listener: () => void) => () => void;
}

/** A value that changes over time, as its owner holds it. */
export interface Observable<T> extends ReadonlyObservable<T> {
  /** Replaces the value and tells every listener, unless it is the very same value. */
  setValue: (next: T) => void;
}

/** Creates an observable value. */
export function observable<T>(initialValue: T): Observable<T> {
  let value = initialValue;
  const listeners = new Set<() => void>();

  return {
    getValue: () => value,
    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    setValue(next) {
      if (next === value) return;
      value = next;
      for (const listener of listeners) listener();
    },
  };
}
