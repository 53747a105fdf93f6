/** What the editor measures from the user's action to the page that shows it. */
export const PerfType = {
  input: 'input',
  composing: 'composing',
  selection: 'selection',
} as const;

export type PerfType = (typeof PerfType)[keyof typeof PerfType];

export interface PerfEntry {
  type: PerfType;
  subtype: string;
  timestamp: number;
  /** Dropped, but still open until the next task. */
  ignore?: boolean;
}

export interface PerfEvent {
  type: string;
  duration: number;
  dropped: boolean;
}

const prefix = 'ostrand-perf-';
const getMark = (entry: PerfEntry, end: 'start' | 'end') =>
  `${prefix}${entry.subtype}-${end}-${entry.timestamp}`;

/** Times how long the page takes to show a keystroke, a composition step or a selection. */
export class PerformanceMarks {
  readonly #entries: Record<PerfType, PerfEntry[]> = { input: [], composing: [], selection: [] };
  readonly #report: (event: PerfEvent) => void;

  constructor(report: (event: PerfEvent) => void) {
    this.#report = report;
  }

  start({ type, subtype = type }: { type: PerfType; subtype?: string }): void {
    const entry = { type, subtype, timestamp: performance.now() };
    this.#entries[type].push(entry);
    performance.mark(getMark(entry, 'start'));
  }

  end(type: PerfType, dropped = false): void {
    const entry = this.#entries[type].shift();
    if (entry) this.#finish(entry, this.#entries[type][0], dropped);
  }

  drop(type: PerfType, immediately = false): void {
    const entries = this.#entries[type];
    const newest = entries.at(-1);
    if (immediately) {
      const oldest = entries.shift();
      if (oldest) close(oldest);
    } else if (newest) {
      newest.ignore = true;
      setTimeout(() => {
        // A measurement that ended in the meantime is gone already.
        if (!entries.includes(newest)) return;
        entries.splice(entries.indexOf(newest), 1);
        close(newest);
      });
    }
  }

  /** After a flush the page shows everything with its next frame, where the open entries end. */
  clearAll(): void {
    const entries = Object.values(this.#entries).map((open) => open.splice(0));
    if (entries.every((open) => open.length === 0)) return;
    afterNextFrame(() => {
      for (const open of entries) {
        for (const [index, entry] of open.entries()) this.#finish(entry, open[index + 1], false);
      }
    });
  }

  #finish(entry: PerfEntry, next: PerfEntry | undefined, dropped: boolean): void {
    performance.mark(getMark(entry, 'end'));
    const name = `${prefix}${entry.ignore ? 'ignore' : entry.subtype}`;
    performance.measure(name, getMark(entry, 'start'), getMark(entry, 'end'));
    clearMarks(entry);
    if (entry.ignore) return;
    // The time ends where the next measurement of the same kind began.
    const end = next ? next.timestamp : performance.now();
    this.#report({ type: entry.subtype, duration: end - entry.timestamp, dropped });
  }
}

function close(entry: PerfEntry): void {
  performance.mark(getMark(entry, 'end'));
  clearMarks(entry);
}

/** The page would keep them for ever, two for each keystroke. Recorded profiles still have them. */
function clearMarks(entry: PerfEntry): void {
  performance.clearMarks(getMark(entry, 'start'));
  performance.clearMarks(getMark(entry, 'end'));
}

function afterNextFrame(fn: () => void): void {
  if (typeof requestAnimationFrame === 'function') requestAnimationFrame(() => setTimeout(fn));
  else setTimeout(fn);
}
