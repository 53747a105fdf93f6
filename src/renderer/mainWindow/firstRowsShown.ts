/** Some users start with another tab than the mail's, or with an empty folder. */
const latestStartMs = 10_000;

/** Resolves once the first mails are on the screen and the page has time for what can wait. */
export function firstRowsShown(): Promise<void> {
  return new Promise((resolve) => {
    const observer = new PerformanceObserver((list) => {
      if (list.getEntriesByName('mail-list:first-rows').length > 0) finish();
    });
    const timer = setTimeout(finish, latestStartMs);
    function finish(): void {
      clearTimeout(timer);
      observer.disconnect();
      requestIdleCallback(() => resolve(), { timeout: 2000 });
    }
    observer.observe({ type: 'mark', buffered: true });
  });
}
