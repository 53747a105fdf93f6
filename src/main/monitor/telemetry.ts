import type { OrvikInstance } from 'corvane-orvik/node';
import type { PextraTrace, TraceTransport } from '../service/pextraTrace/index.ts';

export type TrackerFields = Partial<Record<`c${1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9 | 10}`, string>>;
export type ServiceTrace = PextraTrace;

/** Where the main process reports usage and errors. Each is absent in an edition that sends nothing. */
export interface Telemetry {
  trace?: PextraTrace;
  /** Sends the trace records of all processes. */
  transport?: TraceTransport;
  identityTracker?: OrvikInstance | undefined;
  updateTracker?: OrvikInstance | undefined;
}
