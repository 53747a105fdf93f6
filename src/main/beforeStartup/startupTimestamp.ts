let timestamp = 0;

/** Remembers when the application started. */
export function setupAppStartupTimestamp(): void {
  timestamp = performance.now();
}

/** The start in the process's own monotonic milliseconds, for measuring how long it ran. */
export function getAppStartupTimestamp(): number {
  return timestamp;
}
