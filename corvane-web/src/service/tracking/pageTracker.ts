import type { OperationReporter } from '../operationTracker/index.ts';
import type { LogType } from './LogType.ts';

export type UsageRecord = { logKey: string; logType: LogType } & Partial<
  Record<'c1' | 'c2' | 'c3' | 'c4', string>
>;

interface Survey {
  id: string;
  /** Closes it when the user goes on to another view, which it would cover. */
  isAboutView?: boolean;
  onSubmit?: () => void;
}

/** The destination of a page's usage events, traces and surveys. */
export interface Telemetry {
  /** `ts` is when it happened, in milliseconds. */
  record: (usage: UsageRecord & { ts: number }) => void;
  setCustomDimension: (dimension: string, value: string | undefined) => void;
  updateUserId: (userId: string) => void;
  logCustom: (point: { p1: string }) => void;
  logApi: (record: object) => void;
  setConfig: (config: { uid: string }) => void;
  reportOperation: OperationReporter['report'];
  openSurvey: (survey: Survey) => void;
}

const earlyLimit = 500;

let telemetry: Telemetry | undefined;
/** Calls from before the tracker has loaded, which it does only once the first mail shows. */
let early: ((telemetry: Telemetry) => void)[] | undefined = [];

function send(call: (telemetry: Telemetry) => void): void {
  if (telemetry) call(telemetry);
  else if (early && early.length < earlyLimit) early.push(call);
}

/**
 * Connects the page to a tracker, which also gets the earlier calls. Without a tracker, all tracking
 * calls do nothing. Returns a function that disconnects it.
 */
export function installTelemetry(installed: Telemetry): () => void {
  telemetry = installed;
  const calls = early ?? [];
  early = undefined;
  for (const call of calls) call(installed);
  return () => {
    if (telemetry === installed) telemetry = undefined;
  };
}

/** Forgets the earlier calls: this page will have no tracker. */
export function disableTelemetry(): void {
  early = undefined;
}

/** Usage events. It also serves as the `logSDK` of the page's SDK instances. */
export const pageTracker = {
  record(usage: UsageRecord): void {
    const ts = Date.now();
    send((installed) => installed.record({ ...usage, ts }));
  },
  setCustomDimension: (dimension: string, value: string | undefined): void =>
    send((installed) => installed.setCustomDimension(dimension, value)),
  updateUserId: (userId: string): void => send((installed) => installed.updateUserId(userId)),
};

export const traceMonitor: Pick<Telemetry, 'logCustom' | 'logApi' | 'setConfig'> = {
  logCustom: (point) => send((installed) => installed.logCustom(point)),
  logApi: (record) => send((installed) => installed.logApi(record)),
  setConfig: (config) => send((installed) => installed.setConfig(config)),
};

/** The `reporter` for the operation monitor hooks. */
export const operationReporter: OperationReporter = {
  report: (report) => send((installed) => installed.reportOperation(report)),
};

export const openSurvey: Telemetry['openSurvey'] = (survey) => telemetry?.openSurvey(survey);
