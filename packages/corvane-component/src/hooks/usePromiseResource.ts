import { useCallback, useRef } from 'react';
import { useResource } from './useResource.ts';

export type PromiseResource<T> =
  { isLoading: true; data?: undefined } | { isLoading: false; data: T };

/**
 * One slot for a job that an event starts: only the latest job's result is kept. Disconnecting drops
 * the result but does not cancel the work. Jobs resolve their failures as values.
 */
export function usePromiseResource<T>() {
  const { resource, connect, disconnect } = useResource<PromiseResource<T>>();
  const lastJob = useRef<() => Promise<T>>(undefined);

  const connectPromise = useCallback(
    (job: () => Promise<T>) => {
      lastJob.current = job;
      return connect(({ update }) => {
        void job().then((data) => update({ isLoading: false, data }));
        return { initialValue: { isLoading: true }, cleanup: () => undefined };
      });
    },
    [connect],
  );

  const reconnect = useCallback(() => {
    if (lastJob.current) connectPromise(lastJob.current);
  }, [connectPromise]);

  return { resource, connectPromise, disconnect, reconnect };
}
