/*
 * Measures what telemetry costs in two ways. `measureCalls` times single calls in this process,
 * with nothing sent over the network, and `measureClient` starts the built client repeatedly, with
 * telemetry on and off, and compares starts, clicks, keystrokes and idle load. Differences of a
 * few percent drown easily in noise, so the runs alternate and the best ones are compared, and a
 * CPU profile gives the tracker's share within a single run.
 */
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { createOrvikInstance } from 'corvane-orvik/node';
import type { Page } from 'playwright-core';
import { getPextraTrace } from '../src/main/service/pextraTrace/index.ts';
import { atMost, type Figure } from './support/figure.ts';
import { startTrace } from './support/mainThread.ts';
import { median } from './support/median.ts';
import { readCpuMs } from './support/processUsage.ts';
import { withDesktop } from './support/withDesktop.ts';

export const name = 'Telemetry';

const starts = 6;
const rounds = 3;
const idleMs = 10_000;
/**
 * Passed to the client as an environment variable for the runs to compare with.
 */
const off = { CORVANE_TELEMETRY: 'off' };

export async function run(): Promise<Figure[]> {
  return [...measureCalls(), ...(await measureClient())];
}

/** The median cost of a call, in microseconds, over many short runs. */
function measureCall(call: (n: number) => void): number {
  // A single call is too short for the clock, so 200 are timed together: 0.4 ms for them makes 2
  // µs per call.
  const costs = Array.from({ length: 200 }, () => {
    const start = performance.now();
    for (let n = 0; n < 200; n += 1) call(n);
    return ((performance.now() - start) * 1000) / 200;
  });
  // The first 100 batches are dropped, because the engine is still optimising the code then.
  return median(costs.slice(100));
}

function measureCalls(): Figure[] {
  const tracker = createOrvikInstance({
    pid: 'bench',
    userType: '101',
    env: 'prod',
    debug: false,
    requiredFields: [],
    endpointUrl: 'http://127.0.0.1:9/',
    // Resolves at once, so the figure holds the work of queueing an event but no request.
    post: async () => undefined,
  });
  const queue: object[] = [];
  // The floor for an event: building a small object with a time stamp and pushing it.
  const bare = measureCall((n) => queue.push({ ts: Date.now(), name: 'event', c1: `${n}` }));
  const event = measureCall((n) => tracker.sendEvent('event', { c1: `${n}`, c2: 'value' }));
  const sent: object[] = [];
  const transport = { add: (record: object) => void sent.push(record), dispose: () => undefined };
  const trace = getPextraTrace({ version: '1.0.0', transport });
  const request = measureCall((time) =>
    trace.logApi({ api: 'requestClient/MailLoadMail', time, success: true, url: '' }),
  );
  const describe = (cost: number) => `${cost.toFixed(1)} µs`;
  return [
    {
      figure: 'An event, for its caller',
      value: `${describe(event)}; into a bare queue ${describe(bare)}`,
      aim: atMost(event, 10, 'µs'),
    },
    { figure: 'A traced request', value: describe(request), aim: atMost(request, 20, 'µs') },
  ];
}

/**
 * What one client run yields: its fastest click, the median CPU time of a keystroke, and the
 * processor load while nothing happens.
 */
interface Usage {
  clickMs: number;
  keyMs: number;
  idlePercent: number;
}

/**
 * Reads an entry that the page has recorded itself, so it makes no difference when this is called.
 * The time counts from the start of the page's navigation, and it is NaN without such an entry.
 */
const readFirstRows = (page: Page) =>
  page.evaluate(
    () => performance.getEntriesByName('mail-list:first-rows')[0]?.startTime ?? Number.NaN,
  );

/** When the tracker began to load. */
const readTrackerStart = (page: Page) =>
  page.evaluate(
    () =>
      performance.getEntriesByType('resource').find(({ name }) => name.includes('PageTelemetry'))
        ?.startTime ?? Number.NaN,
  );

/**
 * Clicks, types and then idles, in that order, with pauses so that the work of one part doesn't
 * spill into the next.
 */
async function measureUse(page: Page): Promise<Usage> {
  const clicks: number[] = [];
  // No two clicks in a row hit the same mail, also where the sequence repeats. A click that
  // changes nothing would leave the wait for a change hanging.
  for (const index of [1, 2, 4, 5, 6, 1, 2, 4, 5, 6]) {
    clicks.push(
      await page.evaluate(async (row) => {
        const pane = document.querySelector('[aria-label="Reading pane"]');
        const start = performance.now();
        // The observer is set up before the click, so that it can't miss the change. After the
        // first one it waits for a frame and then a task, which puts the painting into the
        // measured time.
        const changed = new Promise((resolve) => {
          const observer = new MutationObserver(() => {
            observer.disconnect();
            requestAnimationFrame(() => setTimeout(resolve));
          });
          observer.observe(pane ?? document.body, { childList: true, subtree: true });
        });
        document.querySelectorAll<HTMLElement>('[data-mail-id]')[row]?.click();
        await changed;
        return performance.now() - start;
      }, index),
    );
    await page.waitForTimeout(200);
  }
  await page.keyboard.press('Control+Shift+F');
  // Begins after the shortcut, so its work isn't among the keystrokes.
  const stopTrace = await startTrace(await page.context().newCDPSession(page));
  await page.keyboard.type('the figures of august', { delay: 30 });
  const keys = (await stopTrace()).map(({ cpuMs }) => cpuMs);
  await page.keyboard.press('Escape');
  await page.waitForTimeout(2000);
  // Covers the Node and Chromium processes below this one, not just the page. An increase of 50 ms
  // over 10,000 ms gives 0.5 %.
  const cpu = readCpuMs();
  await page.waitForTimeout(idleMs);
  const idlePercent = ((readCpuMs() - cpu) / idleMs) * 100;
  return { clickMs: Math.min(...clicks), keyMs: median(keys), idlePercent };
}

/**
 * The tracker's share in what the page's main thread does during clicks and typing, in percent. Unlike
 * a comparison of two runs, other programs don't change it.
 */
async function measureShare(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Profiler.enable');
  // In microseconds, so a sample every 0.2 ms.
  await session.send('Profiler.setSamplingInterval', { interval: 200 });
  await session.send('Profiler.start');
  for (const index of [1, 2, 4, 5, 6, 1, 2, 4]) {
    await page.locator('[data-mail-id]').nth(index).click();
    await page.waitForTimeout(300);
  }
  await page.keyboard.press('Control+Shift+F');
  await page.keyboard.type('the figures of august', { delay: 30 });
  // Stopped before Escape, which is not part of the use to be measured.
  const { profile } = await session.send('Profiler.stop');
  await page.keyboard.press('Escape');

  const nodes = new Map(profile.nodes.map((node) => [node.id, node]));
  // The profile lists children only, but attributing a sample means walking up to its callers.
  const parents = new Map(
    profile.nodes.flatMap(({ id, children = [] }) => children.map((child) => [child, id] as const)),
  );
  // True if the function or one of its callers comes from the tracker's script, so built-in
  // functions count for the tracker when it calls them. The walk ends above the root, where no
  // parent is found.
  const isOfTracker = (id: number | undefined): boolean =>
    id !== undefined &&
    (nodes.get(id)?.callFrame.url.includes('PageTelemetry') || isOfTracker(parents.get(id)));
  let busy = 0;
  let ofTracker = 0;
  // Samples and time deltas run in parallel. With 200 µs in the tracker, 300 µs elsewhere and 500
  // µs idle, `busy` is 500 and the share 40 %.
  for (const [index, id] of (profile.samples ?? []).entries()) {
    if (nodes.get(id)?.callFrame.functionName === '(idle)') continue;
    const duration = profile.timeDeltas?.[index] ?? 0;
    busy += duration;
    if (isOfTracker(id)) ofTracker += duration;
  }
  return (ofTracker / busy) * 100;
}

/** Compares the best runs, which a busy machine disturbs least. */
function compare(figure: string, withIt: readonly number[], without: readonly number[]): Figure {
  const [on, none] = [Math.min(...withIt), Math.min(...without)];
  // 820 ms against 800 ms are 2.5 % more, which misses the aim of 2. The result is negative when
  // the runs with telemetry were faster.
  const percent = (on / none - 1) * 100;
  return {
    figure: `${figure}, on against off`,
    value: `${on.toFixed(1)} and ${none.toFixed(1)} ms, ${percent.toFixed(1)} %`,
    aim: atMost(percent, 2, '% more'),
  };
}

/**
 * Collects the samples of the client runs first and works out the figures once the desktop is
 * gone.
 */
async function measureClient(): Promise<Figure[]> {
  const firstRows = { on: [] as number[], off: [] as number[] };
  const use = { on: [] as Usage[], off: [] as Usage[] };
  let share = Number.NaN;
  // Keeps the smallest gap of the rounds, the one closest to loading too early. A missing entry
  // makes it NaN, and `Math.min` then keeps that.
  let loadedAfterMs = Number.POSITIVE_INFINITY;
  await withDesktop(async ({ inClient }) => {
    // The first start fills caches.
    await inClient(async () => undefined);
    // On and off take turns, so that a machine that becomes slower or faster affects both alike.
    for (let round = 0; round < starts; round += 1) {
      firstRows.on.push(await inClient(readFirstRows));
      firstRows.off.push(await inClient(readFirstRows, 0, 0, off));
    }
    // These runs wait five seconds after the first mail appears, so that the requests of the start
    // don't disturb clicks and idle time.
    for (let round = 0; round < rounds; round += 1) {
      await inClient(async (page) => {
        loadedAfterMs = Math.min(
          loadedAfterMs,
          (await readTrackerStart(page)) - (await readFirstRows(page)),
        );
        use.on.push(await measureUse(page));
      }, 5000);
      use.off.push(await inClient(measureUse, 5000, 0, off));
    }
    // Needs no run without telemetry, since the share is found within one profile.
    share = await inClient(measureShare, 5000);
  });
  // Picks one measure from the runs, as a pair of lists: with telemetry first, without it second.
  const read = (name: keyof Usage) => [use.on, use.off].map((all) => all.map((one) => one[name]));
  const [clicks = [], clicksOff = []] = read('clickMs');
  const [keys = [], keysOff = []] = read('keyMs');
  const [idle = 0, idleOff = 0] = read('idlePercent').map((all) => Math.min(...all));
  return [
    compare('Start to first rows', firstRows.on, firstRows.off),
    compare('Click to mail', clicks, clicksOff),
    compare('A keystroke', keys, keysOff),
    {
      figure: "The tracker's share in what the page does for clicks and keystrokes",
      value: `${share.toFixed(2)} %`,
      aim: atMost(share, 2, '%'),
    },
    {
      figure: 'Idle processor time of all processes',
      value: `${idle.toFixed(2)} %; off ${idleOff.toFixed(2)} %`,
      aim: atMost(idle - idleOff, 1, '% more'),
    },
    measureScript(loadedAfterMs),
  ];
}

/**
 * Weighs the tracker's built script as gzip would send it and ties that to when it was loaded.
 */
function measureScript(loadedAfterMs: number): Figure {
  const assets = join(process.env.CORVANE_BUILD_FOLDER ?? '', 'dist/assets');
  // Only the beginning of the file's name is fixed, so it is searched for.
  const [file = ''] = globSync('createPageTelemetry-*.js', { cwd: assets });
  const kilobytes = gzipSync(readFileSync(join(assets, file))).length / 1024;
  // The size counts only if the script loaded after the first rows: 8 KB after 120 ms is held
  // against the 10 KB, while a gap of -30 or NaN becomes infinity and misses the aim.
  return {
    figure: "The page's tracker, compressed",
    value: `${kilobytes.toFixed(1)} KB, loaded ${loadedAfterMs.toFixed()} ms after the first rows`,
    aim: atMost(loadedAfterMs > 0 ? kilobytes : Number.POSITIVE_INFINITY, 10, 'KB'),
  };
}
