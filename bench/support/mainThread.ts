import type { CDPSession } from 'playwright-core';

interface TraceEvent {
  name: string;
  ph: string;
  pid: number;
  tid: number;
  ts: number;
  dur?: number;
  /** Time on the processor. */
  tdur?: number;
  args?: { data?: { type?: string } };
}

/** What the main thread did from a key press or a mark to the frame that shows the result. */
export interface FrameWork {
  /** Without waiting and without other programs. */
  cpuMs: number;
}

const categories = [
  'loading',
  'devtools.timeline',
  'disabled-by-default-devtools.timeline',
  'blink.user_timing',
];

/** The name of the page's performance mark from which `startTrace` counts. */
export const START_MARK = 'benchmark-start';

/** Records the main thread. Returns a function that stops it and resolves to the work of each frame. */
export const startTrace = (cdp: CDPSession): Promise<() => Promise<FrameWork[]>> =>
  record(cdp, readFrames);

export interface TaskWork {
  cpuMs: number;
  /**
   * Whether the page's code or its rendering took part. The rest is the browser's own, such as what
   * it records of the network for the driver of this benchmark.
   */
  isOfPage: boolean;
}

const pageEvents = new Set(['FunctionCall', 'UpdateLayoutTree', 'Layout', 'Paint', 'Commit']);

/** The same, but resolves to each task since the start. */
export const startTaskTrace = (cdp: CDPSession): Promise<() => Promise<TaskWork[]>> =>
  record(cdp, (events) => {
    const { own, start } = readMainThread(events);
    const later = own.filter(({ ph, ts }) => ph === 'X' && ts >= start.ts);
    const pageWork = later.filter(({ name, tdur = 0 }) => pageEvents.has(name) && tdur >= 1000);
    return later
      .filter(({ name }) => name === 'RunTask')
      .map(({ ts, dur = 0, tdur = 0 }) => ({
        cpuMs: tdur / 1000,
        isOfPage: pageWork.some((event) => event.ts >= ts && event.ts <= ts + dur),
      }));
  });

async function record<T>(
  cdp: CDPSession,
  read: (events: readonly TraceEvent[]) => T,
): Promise<() => Promise<T>> {
  const events: TraceEvent[] = [];
  const collect = ({ value }: { value: object[] }) => events.push(...(value as TraceEvent[]));
  cdp.on('Tracing.dataCollected', collect);
  await cdp.send('Tracing.start', {
    transferMode: 'ReportEvents',
    traceConfig: { includedCategories: categories, excludedCategories: ['*'] },
  });
  return async () => {
    const complete = new Promise<void>((resolve) =>
      cdp.once('Tracing.tracingComplete', () => resolve()),
    );
    await cdp.send('Tracing.end');
    await complete;
    cdp.off('Tracing.dataCollected', collect);
    return read(events);
  };
}

const isStart = ({ name, args }: TraceEvent) =>
  name === START_MARK || (name === 'EventDispatch' && args?.data?.type === 'keydown');

function readMainThread(events: readonly TraceEvent[]) {
  const start = events.find(isStart);
  if (!start) throw new Error('The trace has no start.');
  const own = events
    .filter(({ pid, tid }) => pid === start.pid && tid === start.tid)
    .sort((a, b) => a.ts - b.ts);
  return { own, start };
}

function readFrames(events: readonly TraceEvent[]): FrameWork[] {
  const { own } = readMainThread(events);
  const tasks = own.filter(({ name, ph }) => name === 'RunTask' && ph === 'X');
  const taskAt = (time: number) => tasks.findLastIndex(({ ts }) => ts <= time);
  const commits = own.filter(({ name }) => name === 'Commit').map(({ ts }) => ts);
  return own
    .filter((event) => event.ph !== 'e' && isStart(event))
    .map(({ ts }) => {
      const from = taskAt(ts);
      const commit = commits.find((time) => time > ts);
      const to = commit === undefined ? from : taskAt(commit);
      const cpu = tasks.slice(from, to + 1).reduce((sum, { tdur = 0 }) => sum + tdur, 0);
      return { cpuMs: cpu / 1000 };
    });
}
