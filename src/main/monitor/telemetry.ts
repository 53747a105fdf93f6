export type TrackerFields = Partial<Record<`c${1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9 | 10}`, string>>;

export interface Tracker {
  updateUserId(userId: string): void;
  setCustomDimension(name: string, value: string): void;
  sendEvent(name: string, fields: TrackerFields): void;
}

export interface ServiceTrace {
  updateUserId(userId: string): void;
  logError(error: { code: string; reason: string }): void;
}

/** Where the main process reports usage and errors. Each is absent in an edition that sends nothing. */
export interface Telemetry {
  trace?: ServiceTrace;
  identityTracker?: Tracker;
  updateTracker?: Tracker;
}
