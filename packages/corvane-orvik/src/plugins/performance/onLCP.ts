import {
  getVisibilityWatcher,
  sinceActivation,
  watchInputOnce,
  watchPageHideOnce,
} from './pageVisibility.ts';
import { createObserver } from './timeline.ts';

/** An entry of type "largest-contentful-paint". */
export interface LCPEntry extends PerformanceEntry {
  element?: Element | null;
  id?: string;
  loadTime?: number;
  renderTime?: number;
  size?: number;
  url?: string;
}

type LCPCandidate = Omit<LCPEntry, 'toJSON'>;

export interface PaintResult {
  fp?: PerformanceEntry;
  fcp?: PerformanceEntry;
  /** `notReport`: the page was hidden meanwhile, so that the time says nothing. */
  lcp?: LCPCandidate | { notReport: true };
}

export interface LCPSettings {
  /** True also counts what was painted while the page was hidden. */
  plugin_perf_enable_inactive_lcp?: boolean;
  /** Elements that don't count. */
  plugin_perf_lcp_ignoreList?: readonly ((
    element: Element | null | undefined,
    url: string | undefined,
  ) => boolean)[];
}

export function isIgnoredLCP(entry: LCPEntry | undefined, settings: LCPSettings): boolean {
  if (!entry) return false;
  try {
    return (settings.plugin_perf_lcp_ignoreList ?? []).some(
      (isIgnored) => typeof isIgnored === 'function' && isIgnored(entry.element, entry.url),
    );
  } catch {
    // A test that fails leaves the entry as it is.
    return false;
  }
}

const toCandidate = (entry: LCPEntry): LCPCandidate => {
  const { duration, entryType, element, id, loadTime, name, renderTime, size, url } = entry;
  const startTime = sinceActivation(entry.startTime);
  return { startTime, duration, entryType, element, id, loadTime, name, renderTime, size, url };
};

/** Tells once when the page first painted, first showed content and showed its largest element. */
export function onLCP(callback: (result: PaintResult) => void, settings: LCPSettings = {}): void {
  const visibility = getVisibilityWatcher();
  const result: PaintResult = {};
  const observers = [
    createObserver('paint', (entry) => {
      if (entry.name === 'first-paint') result.fp = entry;
      if (entry.name === 'first-contentful-paint') result.fcp = entry;
    }),
    createObserver<LCPEntry>('largest-contentful-paint', (entry) => {
      if (settings.plugin_perf_enable_inactive_lcp === true) result.lcp = entry;
      else if (entry.startTime >= visibility.firstHiddenTime) result.lcp = { notReport: true };
      else if (!isIgnoredLCP(entry, settings)) result.lcp = toCandidate(entry);
    }),
  ];
  let isFinished = false;
  function finish(): void {
    if (isFinished) return;
    isFinished = true;
    for (const observer of observers) observer?.disconnect();
    if (result.fp || result.fcp) callback(result);
  }
  watchInputOnce(finish);
  watchPageHideOnce(finish);
}
