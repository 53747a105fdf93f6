/**
 * Runs a function at most once per `wait` milliseconds: at the first call and, with the latest
 * arguments, at the end of the wait. Each call returns the latest result.
 */
export function throttle<Args extends unknown[], Result>(
  run: (...args: Args) => Result,
  wait: number,
  { leading = true, trailing = true }: { leading?: boolean; trailing?: boolean } = {},
): ((...args: Args) => Result | undefined) & { cancel: () => void } {
  let lastRun = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let latest: Args | undefined;
  let result: Result | undefined;

  function throttled(...args: Args): Result | undefined {
    const now = Date.now();
    if (lastRun === 0 && !leading) lastRun = now;
    latest = args;
    const remaining = wait - (now - lastRun);
    // The clock may have been set back.
    if (remaining <= 0 || remaining > wait) {
      clearTimeout(timer);
      timer = undefined;
      lastRun = now;
      result = run(...args);
    } else if (trailing) {
      timer ??= setTimeout(() => {
        timer = undefined;
        lastRun = leading ? Date.now() : 0;
        if (latest) result = run(...latest);
      }, remaining);
    }
    return result;
  }

  function cancel(): void {
    clearTimeout(timer);
    timer = undefined;
    lastRun = 0;
    latest = undefined;
  }

  return Object.assign(throttled, { cancel });
}
