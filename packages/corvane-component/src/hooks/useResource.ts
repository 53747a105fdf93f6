import { useCallback, useEffect, useRef, useState } from 'react';

export type ResourceSource<T> = (sink: { update: (value: T) => void }) => {
  initialValue: T;
  cleanup: () => void;
};

/**
 * Holds the latest value of one source at a time. `connect` replaces the previous source and
 * returns a function that disconnects the new one; the last value stays.
 */
export function useResource<T>() {
  const [resource, setResource] = useState<T>();
  const disconnectCurrent = useRef<() => void>(undefined);
  const disconnect = useCallback(() => disconnectCurrent.current?.(), []);

  const connect = useCallback(
    (source: ResourceSource<T>) => {
      disconnect();
      let isConnected = true;
      let hasUpdated = false;
      const { initialValue, cleanup } = source({
        update(value) {
          hasUpdated = true;
          if (isConnected) setResource(() => value);
        },
      });
      if (!hasUpdated) setResource(() => initialValue);
      disconnectCurrent.current = () => {
        if (!isConnected) return;
        isConnected = false;
        cleanup();
      };
      return disconnectCurrent.current;
    },
    [disconnect],
  );

  useEffect(() => disconnect, [disconnect]);
  return { resource, connect, disconnect };
}
