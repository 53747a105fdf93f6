import type { Core, Fields } from 'corvane-orvik';
import { ORVIKPluginExposure } from 'corvane-orvik/exposure';
import {
  ORVIKPluginLongTask,
  ORVIKPluginPerf,
  ORVIKPluginViewDuration,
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

const views = {
  /** Whether the view shows what it had to load. */
  get done() {
    const busy = document.querySelectorAll('[aria-busy="true"]');
    return ![...busy].some((element) => element.checkVisibility());
  },
  disconnect: () => undefined,
};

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
  tracker.use(ORVIKPluginPerf, {
    plugin_perf_enableResourceTiming: logServiceUrl !== undefined,
    plugin_perf_logServiceUrl: logServiceUrl,
    // The editor's marks would tell how a user types.
    plugin_perf_userTimings: ['mail-list:first-rows'],
    plugin_perf_getView: getViewName,
    plugin_perf_mcpObserver: () => views,
  });
}
