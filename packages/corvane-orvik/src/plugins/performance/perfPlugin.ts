import type { Core } from '../../core/Core.ts';
import { reqIdleCallback } from '../../core/reqIdleCallback.ts';
import { observeCLS } from './observeCLS.ts';
import { type LCPSettings, onLCP } from './onLCP.ts';
import { type MCPEntry, type MCPHandle, type MCPOptions, onMCP } from './onMCP.ts';
import { watchPageHideOnce } from './pageVisibility.ts';
import { type ResourceTimingSettings, sendResourceTimings } from './sendResourceTimings.ts';
import { createObserver, getPerformanceTiming } from './timeline.ts';
import { type ElementTiming, sendElementTimings, sendUserTimings } from './timings.ts';

/** Keys of the tracker's configuration, or settings of the plug-in itself, which win. */
export interface PerfSettings extends LCPSettings, ResourceTimingSettings {
  /** Uploads what the page loaded while a view took longer than the threshold. */
  plugin_perf_enableResourceTiming?: boolean;
  /** Milliseconds. */
  plugin_perf_resourceTimingThreshhold?: number;
  /** The share of those views, from 0 to 1. */
  plugin_perf_resourceTimingSampling?: number;
  /** The marks and measures to log; by default all. */
  plugin_perf_userTimings?: readonly string[];
}

export interface PerfApi {
  /** Measures and reports the time until a view has finished its first screen. */
  markOnMCP: (
    callback?: (result: { startTime: number }) => void,
    options?: MCPOptions,
  ) => MCPHandle;
}

/** Logs how long the page and its views take to load, and how much they move meanwhile. */
export function ORVIKPluginPerf(tracker: Core, config: PerfSettings = {}): PerfApi {
  const settings: PerfSettings = { ...(tracker.getConfig() as PerfSettings), ...config };
  const {
    plugin_perf_resourceTimingThreshhold: resourceTimingThreshhold = 3000,
    plugin_perf_resourceTimingSampling: resourceTimingSampling = 1,
    plugin_perf_userTimings: userTimings,
  } = settings;
  let hasRunMarkOnMCP = false;

  function markWithEntry(entry: MCPEntry): void {
    sendUserTimings({ ...entry, entryType: 'mark' }, tracker);
  }

  const markOnMCP: PerfApi['markOnMCP'] = (callback, options) => {
    // A full buffer would record nothing of later views.
    if (!hasRunMarkOnMCP) {
      performance.addEventListener('resourcetimingbufferfull', () => {
        if (document.readyState === 'complete') performance.clearResourceTimings();
      });
    }
    hasRunMarkOnMCP = true;
    function report(entry: MCPEntry): void {
      markWithEntry(entry);
      const { startTime: duration, _start: start } = entry;
      callback?.({ startTime: duration });
      const isUploaded =
        settings.plugin_perf_enableResourceTiming &&
        duration > resourceTimingThreshhold &&
        Math.random() <= resourceTimingSampling;
      if (!isUploaded) return;
      const entries = performance
        .getEntries()
        .filter(({ startTime }) => startTime >= start && startTime <= start + duration);
      sendResourceTimings(tracker, settings, entries);
    }
    return onMCP(report, options, tracker.getConfig('debug') === true);
  };

  function logPageLoad(): void {
    const timing = getPerformanceTiming();
    if (timing) tracker.log('pageload', timing);
  }
  if (document.readyState === 'complete') reqIdleCallback(logPageLoad);
  else addEventListener('load', () => reqIdleCallback(logPageLoad), { once: true });

  onLCP(({ fp, fcp, lcp }) => {
    const isReported = lcp && !('notReport' in lcp);
    tracker.log('paint', {
      fp: fp?.startTime,
      fcp: fcp?.startTime,
      ...(isReported && { lcp: lcp.startTime, size: lcp.size, tag: lcp.element?.tagName }),
    });
  }, settings);

  let cls = { times: 0, value: 0 };
  const stopCLS = observeCLS((notice) => {
    cls = notice;
  });
  watchPageHideOnce(() => {
    stopCLS();
    tracker.log('cls', { ...cls });
  });

  for (const type of ['mark', 'measure']) {
    createObserver<PerformanceMark>(type, (entry) => {
      if (userTimings?.includes(entry.name) === false) return;
      const { startTime, duration, entryType, name, detail } = entry;
      sendUserTimings({ startTime, duration, entryType, name, detail }, tracker);
    });
  }
  createObserver<ElementTiming>('element', (entry) => sendElementTimings(entry, tracker));

  return { markOnMCP };
}
