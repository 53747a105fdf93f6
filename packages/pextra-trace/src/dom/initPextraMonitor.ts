import { createTraceClient, type TraceClient, type TraceConfig } from '../createTraceClient.ts';
import {
  collectErrors,
  collectPageViews,
  collectPerformance,
  collectRequests,
  collectResourceErrors,
} from './plugins.ts';

/** Raised by the browser itself, and harmless. */
const standardIgnoredErrors = [/ResizeObserver loop/, /^Script error\.?$/];

export interface MonitorOptions {
  pid: string;
  transport: TraceConfig['transport'];
  /** False: the page reports only what it is told to. */
  autoCollect?: boolean;
  /** Resources whose failure is expected. */
  filterResourceError?: RegExp;
  /** Errors that are expected, beside the browser's own. */
  filterJsError?: RegExp;
  uid?: string;
  /** Records wait until these are known. */
  requiredFields?: readonly string[];
  version: string;
  /** Runs before each record is sent. */
  beforeSend?: (record: unknown) => unknown;
  /** Names the view that the page shows. */
  getView?: () => string;
  /** Whether the page's requests to a server are reported. */
  isReported?: (url: URL) => boolean;
}

/** Creates the page's trace client, which starts to collect at once. */
export function initPextraMonitor({
  pid,
  transport,
  autoCollect = true,
  filterResourceError,
  filterJsError,
  uid,
  requiredFields = [],
  version,
  beforeSend,
  getView,
  isReported = () => false,
}: MonitorOptions): TraceClient {
  const ignoreErrors = [...standardIgnoredErrors, ...(filterJsError ? [filterJsError] : [])];
  const client = createTraceClient({
    pid,
    transport,
    requiredFields,
    uid,
    version,
    plugins: autoCollect
      ? [
          [collectErrors, { ignoreErrors }],
          [collectPageViews, { enableHistory: true, getView }],
          [collectPerformance, undefined],
          [collectRequests, { isReported }],
          [collectResourceErrors, { ignored: filterResourceError }],
        ]
      : [],
  });
  client.install();
  if (beforeSend) client.before('send', beforeSend);
  return client;
}
