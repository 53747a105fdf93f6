const longestIntervalMs = 500;

/** Calls the attempt at growing intervals until it succeeds or the time is up. */
export function wait(attempt: () => boolean, timeoutMs = 3000): void {
  const start = performance.now();
  let intervalMs = 10;
  const run = () => {
    if (attempt() || performance.now() - start > timeoutMs) return;
    setTimeout(run, intervalMs);
    intervalMs = Math.min(2 * intervalMs, longestIntervalMs);
  };
  run();
}
