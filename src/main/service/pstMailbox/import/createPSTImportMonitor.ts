/**
 * Adds up the count, duration and size of import operations by name and logs the totals as one
 * line. No timer is involved: each recorded operation checks whether more than 30 seconds have
 * passed since the last summary, so a long pause between operations also delays the line.
 */
export interface OperationRecord {
  op: string;
  count: number;
  durationMs: number;
  size?: number;
}

export interface PSTImportMonitor {
  recordOperation(record: OperationRecord): void;
  /** Logs why a mail is missing or incomplete. A badly damaged file has thousands of them. */
  recordDamagedMail(reason: string): void;
  /** Logs the totals of each operation so far. */
  logSummary(): void;
}

const SUMMARY_INTERVAL_MS = 30_000;
const MAX_LOGGED_DAMAGES = 20;

export function createPSTImportMonitor({ log }: { log(message: string): void }): PSTImportMonitor {
  const totals = new Map<string, Required<OperationRecord>>();
  let loggedAt = performance.now();
  let damagedCount = 0;

  function logSummary() {
    // Reset for requested summaries too, so the next periodic one comes a full interval later.
    loggedAt = performance.now();
    const parts = [...totals.values()].map(
      ({ op, count, durationMs, size }) =>
        `${op}: ${count} in ${Math.round(durationMs)} ms${size > 0 ? ` (${size} bytes)` : ''}`,
    );
    log(parts.join(', '));
  }

  return {
    recordOperation({ op, count, durationMs, size = 0 }) {
      // Two records of 100 mails at 40 and 60 ms end as 200 in 100 ms.
      const total = totals.get(op) ?? { op, count: 0, durationMs: 0, size: 0 };
      total.count += count;
      total.durationMs += durationMs;
      total.size += size;
      totals.set(op, total);
      if (performance.now() - loggedAt > SUMMARY_INTERVAL_MS) logSummary();
    },
    recordDamagedMail(reason) {
      if (++damagedCount <= MAX_LOGGED_DAMAGES) log(`damaged mail: ${reason}`);
    },
    logSummary,
  };
}
