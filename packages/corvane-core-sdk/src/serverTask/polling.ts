/** Calls back up to `maxPollingCount` times, doubling the wait each time up to `maxIntervalTime`. */
export function polling({
  maxPollingCount,
  baseTimeFactor,
  maxIntervalTime,
  callback,
}: {
  maxPollingCount: number;
  baseTimeFactor: number;
  maxIntervalTime: number;
  callback: () => unknown;
}): { start(): void; stop(): void } {
  let count = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function start() {
    stop();
    if (count >= maxPollingCount) return;
    const wait = Math.min(baseTimeFactor * 2 ** count, maxIntervalTime);
    count += 1;
    timer = setTimeout(() => {
      // Scheduled first, so that the callback can stop it.
      start();
      callback();
    }, wait);
  }

  function stop() {
    clearTimeout(timer);
  }

  return { start, stop };
}
