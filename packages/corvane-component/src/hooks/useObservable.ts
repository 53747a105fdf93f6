import type { ReadonlyObservable } from 'corvane-utils';
import { useEffect, useState } from 'react';

/** The current value of an observable. */
export function useObservable<T>(source: ReadonlyObservable<T>): T {
  // React's own hook for such sources needs the same instance from call to call, which derived
  // observables don't promise.
  const [seen, setSeen] = useState(() => ({ source, value: source.getValue() }));

  useEffect(() => {
    const read = () => {
      const value = source.getValue();
      setSeen((last) =>
        last.source === source && Object.is(last.value, value) ? last : { source, value },
      );
    };
    read();
    return source.subscribe(read);
  }, [source]);

  return seen.source === source ? seen.value : source.getValue();
}
