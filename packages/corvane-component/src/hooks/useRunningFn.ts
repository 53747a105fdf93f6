import { useMemo, useRef, useState } from 'react';

type AsyncFn<Args extends unknown[], Result> = (...args: Args) => Promise<Result>;

/** Runs an operation and tells whether any of its calls is still going on. */
export function useRunningFn<Args extends unknown[], Result>(
  fn: AsyncFn<Args, Result>,
): [isRunning: boolean, run: AsyncFn<Args, Result>];
export function useRunningFn<Args extends unknown[], Result>(
  fn: AsyncFn<Args, Result> | undefined,
): [isRunning: boolean, run: AsyncFn<Args, Result> | undefined];
export function useRunningFn<Args extends unknown[], Result>(
  fn: AsyncFn<Args, Result> | undefined,
) {
  const [isRunning, setIsRunning] = useState(false);
  const runningCalls = useRef(0);

  const run = useMemo(
    () =>
      fn &&
      (async (...args: Args) => {
        runningCalls.current += 1;
        setIsRunning(true);
        try {
          return await fn(...args);
        } finally {
          runningCalls.current -= 1;
          if (runningCalls.current === 0) setIsRunning(false);
        }
      }),
    [fn],
  );
  return [isRunning, run];
}
