export interface Throttled<Args extends unknown[]> {
  (...args: Args): void;
  /** Drops a call that still waits. */
  cancel(): void;
}

/** Runs the first call at once and, while more follow, the latest one after each interval. */
export function throttle<Args extends unknown[]>(
  fn: (...args: Args) => void,
  intervalMs: number,
): Throttled<Args> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: Args | undefined;
  const next = () => {
    const args = waiting;
    waiting = undefined;
    timer = args && setTimeout(next, intervalMs);
    if (args) fn(...args);
  };
  const throttled = (...args: Args) => {
    waiting = args;
    if (timer === undefined) next();
  };
  const cancel = () => {
    clearTimeout(timer);
    timer = undefined;
    waiting = undefined;
  };
  return Object.assign(throttled, { cancel });
}
