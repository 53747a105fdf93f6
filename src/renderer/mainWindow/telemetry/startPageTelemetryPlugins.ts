import type { Core, Fields } from 'corvane-orvik';
import { ORVIKPluginExposure } from 'corvane-orvik/exposure';
import {
  type MCPHandle,
  ORVIKPluginLongTask,
  ORVIKPluginPerf,
  ORVIKPluginViewDuration,
  type PerfApi,
} from 'corvane-orvik/performance';

interface PluginOptions {
  /** The record of an element that came into view. */
  toExposure: (element: Element) => Fields | undefined;
  getViewName: () => string;
  logServiceUrl: string | undefined;
}

/** Content that a mail brings along can carry marks of its own. */
const isOfPage = (element: Element) =>
  !(element instanceof HTMLElement && element.isContentEditable);

/** The marks on the path of an event. Ids and classes of elements can come from a mail. */
function getMarks(path: readonly EventTarget[]): string | undefined {
  const marks = path.flatMap((node) => {
    if (!(node instanceof Element && isOfPage(node))) return [];
    const key = new URLSearchParams(node.getAttribute('data-autolog') ?? '').get('key');
    return key ?? node.getAttribute('data-autolog-container') ?? [];
  });
  return marks.reverse().join(' ') || undefined;
}

const content = {
  /** Whether the view shows what it had to load. */
  get done() {
    const busy = document.querySelectorAll('[aria-busy="true"]');
    return ![...busy].some((element) => element.checkVisibility());
  },
  disconnect: () => undefined,
};

/** Measures the first screen of each view that the user turns to. */
function followViews(getViewName: () => string, markOnMCP: PerfApi['markOnMCP']): void {
  const { navigation } = globalThis as { navigation?: EventTarget };
  let shown = getViewName();
  let running: MCPHandle | undefined;
  navigation?.addEventListener('currententrychange', () => {
    const start = performance.now();
    // The tabs follow the history.
    queueMicrotask(() => {
      const view = getViewName();
      if (view === shown) return;
      shown = view;
      running?.abort();
      running = markOnMCP(undefined, { start, c2: view, customObserver: content });
    });
  });
}

/** Reports what users see, and how long the page and its views take. */
export function startPageTelemetryPlugins(
  tracker: Core,
  { toExposure, getViewName, logServiceUrl }: PluginOptions,
): void {
  tracker.use(ORVIKPluginExposure, {
    toRecord: (element) => (isOfPage(element) ? toExposure(element) : undefined),
  });
  tracker.use(ORVIKPluginLongTask, { getPath: getMarks });
  tracker.use(ORVIKPluginViewDuration);
  const { markOnMCP } = tracker.use(ORVIKPluginPerf, {
    plugin_perf_enableResourceTiming: logServiceUrl !== undefined,
    plugin_perf_logServiceUrl: logServiceUrl,
    // The editor's marks would tell how a user types.
    plugin_perf_userTimings: ['mail-list:first-rows'],
  });
  followViews(getViewName, markOnMCP);
}
