/** Calls back for each entry of a type, also for earlier ones unless `buffered` is false. */
export function createObserver<Entry extends PerformanceEntry>(
  type: string,
  onEntry: (entry: Entry) => void,
  { buffered = true }: { buffered?: boolean } = {},
): PerformanceObserver | undefined {
  if (!PerformanceObserver.supportedEntryTypes.includes(type)) return undefined;
  const observer = new PerformanceObserver((list) => {
    for (const entry of list.getEntries()) onEntry(entry as Entry);
  });
  observer.observe({ type, buffered });
  return observer;
}

/** When each step of loading the page happened; undefined before the page has loaded. */
export function getPerformanceTiming(): Record<string, number> | undefined {
  const { timing } = performance;
  if (!timing?.loadEventEnd) return undefined;
  const times: Record<string, number> = {};
  for (const name in timing) {
    const time: unknown = timing[name as keyof PerformanceTiming];
    if (typeof time === 'number' && time > 0) {
      times[name] = Math.max(time - timing.navigationStart, 0);
    }
  }
  return times;
}

export function getNavigationEntry(): PerformanceNavigationTiming | undefined {
  const [entry] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  // Browsers can withhold the time, or report one that can't be.
  const isValid = entry && entry.responseStart > 0 && entry.responseStart < performance.now();
  return isValid ? entry : undefined;
}

/** When a page that was rendered ahead of time was shown; otherwise 0. */
export function getActivationStart(): number {
  const entry = getNavigationEntry() as { activationStart?: number } | undefined;
  return entry?.activationStart ?? 0;
}
