/*
 * Sends usage events and traces to the addresses of the edition, and creates each sender only if
 * its address exists. Two trackers share one events address and one file of unsent events: the
 * file is read at creation and written again on quit. Traces have a transport and a file of their
 * own. The two posting functions report failure differently, by throwing for events and by a
 * result for traces.
 */
import { join } from 'node:path';
import { createOrvikInstance, type OrvikInstance } from 'corvane-orvik/node';
import { customConfiguration, type TelemetryAddresses } from '#common/customConfig/index.ts';
import type { HostApp } from '../host/index.ts';
import type { Telemetry } from '../monitor/telemetry.ts';
import { nodeFetch } from '../service/httpClient/index.ts';
import {
  createTraceTransport,
  type Delivery,
  getPextraTrace,
} from '../service/pextraTrace/index.ts';
import { getUserRootDataPath } from '../service/userData/index.ts';
import { isInDevEnv } from '../utils/environment.ts';
import { createUnsentEventsFile } from './unsentEventsFile.ts';

const timeoutMs = 15_000;
/** The service may accept the same request later. */
const retryableStatuses: ReadonlySet<number> = new Set([401, 403, 404, 407, 408, 425, 429]);

/** The edition's addresses; none where it doesn't allow reports about what users do. */
export const telemetryAddresses: TelemetryAddresses =
  (customConfiguration.isAllowUploadUserActivityRecord && customConfiguration.telemetry) || {};

async function post(url: string, body: string): Promise<number> {
  const headers = { 'content-type': 'application/json' };
  const signal = AbortSignal.timeout(timeoutMs);
  const init = { method: 'POST', headers, body, signal, credentials: 'omit' } as const;
  return (await nodeFetch(url, init)).status;
}

/**
 * Network errors and timeouts reject as well, so the tracker sees every failure as a rejection.
 */
async function postEvents(url: string, body: string): Promise<void> {
  const status = await post(url, body);
  if (status >= 400) throw new Error(`The events were refused with ${status}`);
}

async function postTraces(url: string, body: string): Promise<Delivery> {
  // A network error or timeout becomes status 0 and so ends as 'failed'. By the same rules 204 is
  // 'sent', 400 is 'refused', and 429 and 503 are 'failed'.
  const status = await post(url, body).catch(() => 0);
  if (status >= 200 && status < 300) return 'sent';
  return status >= 400 && status < 500 && !retryableStatuses.has(status) ? 'refused' : 'failed';
}

/** Creates what the main process reports with; nothing in an edition without addresses for it. */
export function createTelemetry(app: Pick<HostApp, 'version' | 'onQuit'>): Telemetry {
  const { eventsUrl, tracesUrl } = telemetryAddresses;
  const userRootPath = getUserRootDataPath();

  function createDesktopOrvik(
    requiredFields: readonly string[],
    unsent?: readonly string[],
  ): OrvikInstance | undefined {
    if (!eventsUrl) return undefined;
    const tracker = createOrvikInstance({
      pid: 'webmail',
      userType: '101',
      requiredFields,
      env: isInDevEnv ? 'dev' : 'prod',
      debug: false,
      endpointUrl: eventsUrl,
      post: postEvents,
      unsent,
    });
    tracker.setCustomDimension('dim3', 'desktop');
    return tracker;
  }

  function createTrace() {
    if (!tracesUrl) return undefined;
    const transport = createTraceTransport({
      post: (body) => postTraces(tracesUrl, body),
      file: join(userRootPath, 'unsent-reports'),
    });
    app.onQuit(transport.dispose);
    return { transport, trace: getPextraTrace({ version: app.version, transport }) };
  }

  const unsentEvents = createUnsentEventsFile(join(userRootPath, 'unsent-events'));
  // Without an address the file isn't touched, since no tracker could send its events. Only this
  // tracker gets them; giving them to both would send them twice.
  const identityTracker = createDesktopOrvik(['uid'], eventsUrl ? unsentEvents.take() : []);
  const updateTracker = createDesktopOrvik([]);
  // Both trackers depend on the same address, so either both exist or neither does.
  if (identityTracker && updateTracker) {
    app.onQuit(() =>
      unsentEvents.store([...identityTracker.dispose(), ...updateTracker.dispose()]),
    );
  }
  // Without a traces address `createTrace` returns undefined, and spreading that adds no fields.
  return { ...createTrace(), identityTracker, updateTracker };
}
