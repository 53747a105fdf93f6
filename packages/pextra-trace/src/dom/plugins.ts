import type { TraceClient, TracePlugin } from '../createTraceClient.ts';
import { bindEventRemovable } from '../utilities/events.ts';
import { isExtensionError } from './isExtensionError.ts';

/** Follows entries of the page's timeline, also those from before. Returns a function that stops. */
function observeEntries(type: string, onEntry: (entry: PerformanceEntry) => void): () => void {
  const observer = new PerformanceObserver((list) => list.getEntries().forEach(onEntry));
  observer.observe({ type, buffered: true });
  return () => observer.disconnect();
}

/** Reports exceptions and rejections that nobody caught, each text once a minute at most. */
export function collectErrors(
  client: TraceClient,
  { ignoreErrors }: { ignoreErrors: readonly RegExp[] },
) {
  const reported = new Map<string, number>();
  function report(event: unknown): void {
    const error = event as ErrorEvent | PromiseRejectionEvent;
    const cause: unknown = 'reason' in error ? error.reason : error.error;
    const text =
      cause instanceof Error ? `${cause.stack}` : `${'message' in error && error.message}`;
    const isRepeated =
      performance.now() - (reported.get(text) ?? Number.NEGATIVE_INFINITY) < 60_000;
    const isIgnored = ignoreErrors.some((pattern) => pattern.test(text));
    if (isRepeated || isIgnored || isExtensionError(error)) return;
    if (reported.size > 100) reported.clear();
    reported.set(text, performance.now());
    client.logError(error as never);
  }
  return ['error', 'unhandledrejection'].map((type) => bindEventRemovable(window, type, report));
}

/** Reports each view that the page shows. */
export const collectPageViews: TracePlugin<{
  enableHistory: boolean;
  /** Names the present view. The URL would tell what it shows. */
  getView?: () => string;
}> = (client, { enableHistory, getView = () => location.pathname }) => {
  let shown: string | undefined;
  function report(): void {
    const view = getView();
    if (view === shown) return;
    shown = view;
    client.log(client.transformLogParam('event', { id: view, eventType: 'pageView' }));
  }
  report();
  if (!enableHistory) return undefined;
  const { navigation } = globalThis as { navigation?: EventTarget };
  return bindEventRemovable(navigation, 'currententrychange', report);
};

/** Reports how long the page took to load. */
export const collectPerformance: TracePlugin = (client) => {
  const [timing] = performance.getEntriesByType('navigation');
  const startOf = (name: string) => performance.getEntriesByName(name)[0]?.startTime;
  const fields = { fp: startOf('first-paint'), fcp: startOf('first-contentful-paint') };
  const { name: _url, type: _type, ...times } = (timing?.toJSON() ?? {}) as Record<string, unknown>;
  const item = client.transformLogParam('perf', { ...times, ...fields });
  // Only what has a column: the rest describes the request.
  const columns = Object.entries(item).filter(([key]) => key === 'type' || /^p\d+$/.test(key));
  client.log(Object.fromEntries(columns));
};

const isRequest = ({ initiatorType }: PerformanceResourceTiming) =>
  initiatorType === 'fetch' || initiatorType === 'xmlhttprequest';

/** Reports the page's own requests to the services that `isReported` knows, by their origin. */
export const collectRequests: TracePlugin<{ isReported: (url: URL) => boolean }> = (
  client,
  { isReported },
) =>
  observeEntries('resource', (entry) => {
    const timing = entry as PerformanceResourceTiming;
    const url = URL.parse(timing.name);
    if (!url || !isRequest(timing) || !isReported(url)) return;
    const { responseStatus: httpCode, duration: time } = timing;
    // Paths can name files.
    const api = `${url.origin}/${url.pathname.split('/')[1]}`;
    client.logApi({ api, httpCode, time, success: httpCode >= 200 && httpCode < 400 });
  });

/** Reports files of the application that failed to load. What a mail loads is none of our business. */
export const collectResourceErrors: TracePlugin<{ ignored?: RegExp | undefined }> = (
  client,
  { ignored },
) =>
  bindEventRemovable(
    window,
    'error',
    (event) => {
      const { target } = event as Event;
      if (!(target instanceof HTMLScriptElement || target instanceof HTMLLinkElement)) return;
      const address = target instanceof HTMLScriptElement ? target.src : target.href;
      if (URL.parse(address)?.origin !== location.origin || ignored?.test(address)) return;
      client.logError({ message: 'A resource failed to load', file: address, errType: 'resource' });
    },
    false,
    true,
  );
