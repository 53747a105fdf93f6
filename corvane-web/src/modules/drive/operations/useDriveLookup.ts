import { usePromiseResource } from 'corvane-component';
import { useEffect } from 'react';

/** Runs a memoised lookup. `result` is undefined while it loads. */
export function useDriveLookup<Result>(lookUp: () => Promise<Result>) {
  const { resource, connectPromise, reconnect } = usePromiseResource<Result>();
  useEffect(() => void connectPromise(lookUp), [connectPromise, lookUp]);
  return { result: resource?.data, reload: reconnect };
}
