export interface UsageEvent {
  logKey: string;
  logType: 'CLK' | 'EXP' | 'OTHER';
  c1?: string;
}

/** Passes an account's usage events to the page's tracker. Without a tracker, nothing is kept. */
export interface LogSDK {
  record(event: UsageEvent): void;
  /** Attaches a tracker. Returns an unsubscribe function. */
  onRecord(tracker: (event: UsageEvent) => void): () => void;
}

export function createLogSDK(): LogSDK {
  const trackers = new Set<(event: UsageEvent) => void>();
  return {
    record(event) {
      for (const tracker of trackers) tracker(event);
    },
    onRecord(tracker) {
      trackers.add(tracker);
      return () => void trackers.delete(tracker);
    },
  };
}
