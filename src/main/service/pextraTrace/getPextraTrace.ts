import { type ApiParameters, createTraceClient, cutUrlQueries, keepFixedWords } from 'pextra-trace';
import { isInDevEnv } from '../../utils/environment.ts';
import type { TraceTransport } from './createTraceTransport.ts';

/** What the main process reports to the monitoring service. */
export interface PextraTrace {
  updateUserId(userId: string): void;
  logApi(parameters: ApiParameters): void;
  /** The reason must hold nothing that the user wrote; `keepFixedWords` of others' texts. */
  logError(error: { code: string; reason: string }): void;
  logCustom(report: { point: string; message?: string; extra?: readonly unknown[] }): void;
}

const dimensions = ['c1', 'c2', 'c3', 'c4', 'c5', 'c6', 'c7', 'c8', 'c9', 'c10'];

export function getPextraTrace({
  version,
  transport,
}: {
  version: string;
  transport: TraceTransport;
}): PextraTrace {
  const client = createTraceClient({
    pid: 'corvane-desktop',
    enableSend: !isInDevEnv,
    version,
    env: isInDevEnv ? 'dev' : 'prod',
    transport: (record) => transport.add(record),
  });
  return {
    updateUserId: (uid) => client.setConfig({ uid }),
    // The service and the system quote names and texts in their errors.
    logApi: ({ msg, ...parameters }) =>
      client.logApi({ ...parameters, msg: msg && keepFixedWords(String(msg)) }),
    logError: ({ code, reason }) =>
      client.logError({ errCode: code, message: cutUrlQueries(reason) }),
    logCustom({ point, message, extra = [] }) {
      const values = dimensions.map((name, index) => [name, extra[index]]);
      client.logCustom({ p1: point, message, ...Object.fromEntries(values) });
    },
  };
}
