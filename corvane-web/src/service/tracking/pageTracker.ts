import type { OperationReporter } from '../operationTracker/index.ts';
import type { LogType } from './LogType.ts';

export type UsageRecord = { logKey: string; logType: LogType } & Partial<
  Record<'c1' | 'c2' | 'c3' | 'c4', string>
>;

/** The destination of a page's usage events, traces and surveys. */
export interface Telemetry {
  record: (usage: UsageRecord) => void;
  setCustomDimension: (dimension: string, value: string | undefined) => void;
  updateUserId: (userId: string) => void;
  logCustom: (point: { p1: string }) => void;
  logApi: (record: object) => void;
  setConfig: (config: { uid: string }) => void;
  reportOperation: OperationReporter['report'];
  openSurvey: (survey: { id: string; onSubmit?: () => void }) => void;
}

let telemetry: Telemetry | undefined;

/**
 * Connects the page to a tracker. Until then, and in editions without one, all tracking calls do
 * nothing. Returns a function that disconnects it.
 */
export function installTelemetry(installed: Telemetry): () => void {
  telemetry = installed;
  return () => {
    if (telemetry === installed) telemetry = undefined;
  };
}

/** Usage events. It also serves as the `logSDK` of the page's SDK instances. */
export const pageTracker: Pick<Telemetry, 'record' | 'setCustomDimension' | 'updateUserId'> = {
  record: (usage) => telemetry?.record(usage),
  setCustomDimension: (dimension, value) => telemetry?.setCustomDimension(dimension, value),
  updateUserId: (userId) => telemetry?.updateUserId(userId),
};

export const traceMonitor: Pick<Telemetry, 'logCustom' | 'logApi' | 'setConfig'> = {
  logCustom: (point) => telemetry?.logCustom(point),
  logApi: (record) => telemetry?.logApi(record),
  setConfig: (config) => telemetry?.setConfig(config),
};

/** The `reporter` for the operation monitor hooks. */
export const operationReporter: OperationReporter = {
  report: (report) => telemetry?.reportOperation(report),
};

export const openSurvey: Telemetry['openSurvey'] = (survey) => telemetry?.openSurvey(survey);
