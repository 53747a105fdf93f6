type RequestIdle = (callback: () => void, options: { timeout: number }) => unknown;

/** Runs the callback once the page is idle, at the latest after the timeout. */
export function reqIdleCallback(callback: () => void, timeout = 1000): void {
  const { requestIdleCallback } = globalThis as { requestIdleCallback?: RequestIdle };
  if (requestIdleCallback) requestIdleCallback(() => callback(), { timeout });
  else setTimeout(callback, 0);
}
