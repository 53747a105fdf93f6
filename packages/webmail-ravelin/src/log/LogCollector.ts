import { createClass } from '../class/createClass.ts';
import { eventTarget } from '../events/eventTarget.ts';

export interface LogRecord {
  text?: string;
  /** Labels the kind of failure. */
  key?: string;
  /** A caught exception. */
  e?: unknown;
  level?: 'info' | 'error';
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    CreateLog: LogRecord;
  }
}

const maxQueueLength = 500;

class LogQueue extends createClass({ Implements: [eventTarget] }) {
  static override className = 'LogCollector';

  private readonly queue: LogRecord[] = [];

  pushLog(log?: LogRecord | string | null): void {
    if (!log) return;
    const record = typeof log === 'string' ? { text: log } : log;
    record.level ??= 'info';
    this.queue.push(record);
    // Nobody may be listening.
    if (this.queue.length > maxQueueLength) this.queue.shift();
    this.fire('CreateLog', record);
  }

  /** Removes and returns the oldest record. */
  shiftLog(): LogRecord | undefined {
    return this.queue.shift();
  }
}

/** What went wrong in the kit. Fires `CreateLog` for each record. */
export const LogCollector = new LogQueue();
