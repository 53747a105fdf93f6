import { useEffect, useMemo } from 'react';

type Timer = ReturnType<typeof setTimeout>;

/** Sets timers that end with the component; each call returns the function that clears its timer. */
export function useLifecycleTimeout() {
  const timers = useMemo(() => new Set<Timer>(), []);

  useEffect(
    () => () => {
      for (const timer of timers) clearTimeout(timer);
      timers.clear();
    },
    [timers],
  );

  return useMemo(
    () =>
      <Args extends unknown[]>(callback: (...args: Args) => void, delay: number, ...args: Args) => {
        const timer = setTimeout(callback, delay, ...args);
        timers.add(timer);
        return () => {
          if (!timers.delete(timer)) {
            console.warn(
              'setLifecycleTimeout: Target timer is already cleared, probably because clearTimer ' +
                'function is called multiple times or clearTimer function is called after component unmout.',
            );
            return;
          }
          clearTimeout(timer);
        };
      },
    [timers],
  );
}
