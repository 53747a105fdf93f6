import {
  createOrvikEventSender,
  loadTrivoSDK,
  ORVIKPluginAutolog,
  type OrvikEventSender,
  run,
} from 'corvane-orvik/dom';
import type { TraceClient } from 'pextra-trace';
import { initPextraMonitor } from 'pextra-trace/dom';
import type { PageTelemetrySettings } from '#common/bridge/telemetry.ts';
import type { Telemetry } from '#web/service/tracking/index.ts';
import { norvo } from '../../norvo.ts';
import type { MainWindowRuntime } from '../createMainWindowRuntime.ts';
import { beforeQuit } from '../userAgent/quitTasks.ts';
import { createSurveyOpener } from './createSurveyOpener.ts';

const retryMs = 5 * 60_000;
const mergeMs = 5000;

/** Connects the page's tracking calls to its tracker and its trace client. */
export async function createPageTelemetry(
  settings: PageTelemetrySettings,
  runtime: MainWindowRuntime,
): Promise<Telemetry> {
  const tracker = await createTracker(settings, () => getView(runtime));
  const trace = settings.isTraced ? createTrace(settings, runtime) : undefined;
  return {
    record: ({ logKey, logType, ...fields }) =>
      tracker?.sendEvent(logKey, { ...fields, et: logType }),
    setCustomDimension: (dimension, value) => tracker?.setCustomDimension(dimension, value),
    updateUserId: (userId) => tracker?.updateUserId(userId),
    logCustom: (point) => trace?.logCustom(point),
    logApi: (record) => trace?.logApi({ ...record }),
    setConfig: (config) => trace?.setConfig(config),
    reportOperation({ eventType, outcome, durationMs, error, errorCode, attributes }) {
      const isSuccess = outcome === 'SUCCESS';
      const fields = {
        id: eventType,
        eventType: 'operation',
        success: isSuccess,
        time: durationMs,
      };
      const errCode = error?.code ?? errorCode;
      trace?.log(trace.transformLogParam('event', { ...fields, ...attributes, errCode }));
    },
    openSurvey: (survey) => tracker?.openSurvey?.(survey),
  };
}

/** The kind of the tab that the user looks at. */
function getView({ tabs }: MainWindowRuntime): string {
  const { tabInfos = [], focusedTabKey } = tabs.controller.getValue() ?? {};
  return tabInfos.find(({ key }) => key === focusedTabKey)?.moduleType ?? 'start';
}

interface PageTracker extends OrvikEventSender {
  /** Absent in an edition without surveys. */
  openSurvey?: Telemetry['openSurvey'] | undefined;
}

async function createTracker(
  { recorder, surveys, version, env, logServiceUrl }: PageTelemetrySettings,
  getViewName: () => string,
): Promise<PageTracker | undefined> {
  if (!recorder) return undefined;
  const { logKey, ...script } = recorder;
  async function loadRecorder(): Promise<void> {
    const loaded = await loadTrivoSDK(script);
    // Events wait for it.
    if (loaded.isErr()) setTimeout(loadRecorder, retryMs);
  }
  await loadRecorder();
  const identity = { pid: 'webmail', userType: '101', pageId: 'main-window', version, logKey };
  let openSurvey: PageTracker['openSurvey'];
  const sender = createOrvikEventSender(
    // The development service shows what arrives, which would fill the console.
    { ...identity, requiredFields: ['uid'], env, debug: false },
    (tracker) => {
      const autolog = tracker.use(ORVIKPluginAutolog, {
        // Elements show mail, and their ids and classes say nothing that their marks don't.
        click: 'auto',
        // Some marks tell which mail an element is about, or which reply it suggests.
        formatResult: ({ xpath: _xpath, className: _className, c1, c2: _reply, ...record }) =>
          /^[a-z._-]+$/i.test(`${c1}`) ? { ...record, c1 } : record,
      });
      const toExposure = (element: Element) => run(autolog, element, 'EXP');
      import('./startPageTelemetryPlugins.ts').then(
        (plugins) =>
          plugins.startPageTelemetryPlugins(tracker, { toExposure, getViewName, logServiceUrl }),
        // Clicks and events are reported all the same.
        () => undefined,
      );
      openSurvey = surveys && createSurveyOpener(tracker, surveys);
    },
  );
  // When the application quits, requests of its pages don't get through.
  beforeQuit(() => norvo.telemetry.keepEvents(sender.takeUnsent()));
  return { ...sender, openSurvey };
}

/** The main process sends the records, along with its own. */
function createTrace({ version, recorder }: PageTelemetrySettings, runtime: MainWindowRuntime) {
  let waiting: Record<string, unknown>[] = [];
  async function sendAll(): Promise<void> {
    if (waiting.length === 0) return;
    const records = waiting;
    waiting = [];
    // A page that is being left no longer reaches the main process.
    await norvo.telemetry.sendTraceRecords(records).catch(() => undefined);
  }
  addEventListener('pagehide', sendAll);
  beforeQuit(sendAll);

  const { accountSdkController } = runtime;
  const isOfAccount = ({ origin }: URL) =>
    accountSdkController.getAccountIds().some((accountId) => {
      const sdk = accountSdkController.getRunningSdk(accountId);
      return sdk && URL.parse(sdk.accountEndpoint.apiOrigin)?.origin === origin;
    });
  const client: TraceClient = initPextraMonitor({
    pid: 'corvane-desktop',
    requiredFields: ['uid'],
    version,
    transport(record) {
      if (waiting.length === 0) setTimeout(sendAll, mergeMs);
      waiting.push(record);
      // The page may not live that long.
      if (record.type === 'error') sendAll();
    },
    getView: () => getView(runtime),
    isReported: (url) => isOfAccount(url) && url.href !== recorder?.logKey,
  });
  return client;
}
