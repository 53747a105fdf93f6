/*
 * Measures the main window in one client: the scripts it loads before the first mails, tab
 * switches, a column drag, and the heap after many tabs. The application is built first, and its
 * pages are then built again with source maps, which the script measurement reads to name the
 * modules inside each file. The measurements run one after the other on the same page, beginning
 * with a reload, so each finds the tabs that the ones before it left open. Times are taken in the
 * page or from the browser's own counters, which keeps the benchmark's round trips out of them.
 */
import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import { buildForThisRun, builtApplication } from '../scripts/buildApplication.ts';
import { tab } from '../tests/e2e/support/mainWindow.ts';
import { atMost, duration, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';
import { withDesktop } from './support/withDesktop.ts';

export const name = 'The main window';

export async function run(): Promise<Figure[]> {
  await buildForThisRun();
  await rebuildPagesWithSourceMaps();
  return withDesktop(({ inClient }) =>
    inClient(async (page) => [
      ...(await measureFirstScripts(page)),
      await measureTabSwitch(page),
      await measureColumnDrag(page),
      await measureHeap(page),
    ]),
  );
}

/**
 * Worked out at each call, so the path is first asked for when `run` has finished the build.
 */
const getPagesFolder = () => join(dirname(builtApplication()), '../../dist');

/** The maps tell which sources each script holds; the scripts themselves stay the same. */
async function rebuildPagesWithSourceMaps(): Promise<void> {
  // `hidden` writes the map files without a reference to them in the scripts, so the byte count
  // isn't changed. Emptying the folder keeps scripts of the first build from lying beside the new
  // ones.
  const options = [
    '--logLevel',
    'error',
    '--bypass-lock',
    '--sourcemap',
    'hidden',
    '--emptyOutDir',
  ];
  await promisify(execFile)(
    process.execPath,
    ['node_modules/vite/bin/vite.js', 'build', ...options, '--outDir', getPagesFolder()],
    {
      cwd: join(import.meta.dirname, '..'),
      env: { ...process.env, NODE_ENV: 'production', CORVANE_EDITION: 'local' },
    },
  );
}

/** The editor, and the components of other modules. Their tab configurations load with the shell. */
const lateSources =
  /modules\/editor\/|roosterjs|modules\/(calendar|people|settings)\/(.*\/)?[A-Z]\w*\.tsx$/;

/**
 * Matches `import{a}from"./x.js";export{a};` but not the same text followed by `a();`.
 */
const onlyExports = /^\s*((import|export)\b[^;]*;\s*)*$/;

async function measureFirstScripts(page: Page): Promise<Figure[]> {
  // An init script runs in each new document before the page's own scripts, so it takes effect
  // with the reload below. The observer stops at the first mail row, and what loads after that
  // isn't in the list.
  await page.addInitScript(() => {
    new MutationObserver((_records, observer) => {
      if (!document.querySelector('[data-mail-id]')) return;
      observer.disconnect();
      const loaded = performance.getEntriesByType('resource').map((entry) => entry.name);
      Reflect.set(
        window,
        'firstScripts',
        loaded.filter((url) => url.endsWith('.js')),
      );
    }).observe(document, { childList: true, subtree: true });
  });
  // A reload that the page hasn't requested itself can look like a closing window, which ends the client.
  await page.evaluate(() => location.reload());
  // The value is undefined until the observer has stored its list, which keeps the wait going.
  // Even an empty list would end it, since an array is truthy.
  const urls: string[] = await (
    await page.waitForFunction(() => Reflect.get(window, 'firstScripts'))
  ).jsonValue();

  let bytes = 0;
  const lateFiles: string[] = [];
  for (const url of urls) {
    // The path of the URL has to begin with the name of the pages folder: `/dist/assets/a.js` is
    // looked up from the parent of `dist`.
    const file = join(getPagesFolder(), '..', new URL(url).pathname);
    const script = await readFile(file, 'utf8');
    // Counts the bytes of the file itself, without any compression on the way to the page.
    bytes += Buffer.byteLength(script);
    // The bundler's own runtime has no map, nor have scripts that only pass on others' exports.
    const hasOwnCode = !/runtime|polyfill|preload-helper/.test(url) && !onlyExports.test(script);
    // Skips a script only if it has neither code of its own nor a map. One with code but no map
    // makes the read below fail, so it can't drop out of the count unnoticed.
    if (!hasOwnCode && !existsSync(`${file}.map`)) continue;
    const { sources }: { sources: string[] } = JSON.parse(await readFile(`${file}.map`, 'utf8'));
    lateFiles.push(...sources.filter((source) => lateSources.test(source)));
  }
  return [
    {
      figure: 'Scripts before the first mail rows',
      value: `${(bytes / 1024).toFixed()} KB in ${urls.length} files`,
    },
    {
      figure: 'Editor, calendar, people and settings views among them',
      value: lateFiles.map((file) => basename(file)).join(', ') || 'none',
      aim: atMost(lateFiles.length, 0, 'files'),
    },
  ];
}

/** From the mouse-down to the end of the frame that shows the tab. */
async function measureTabSwitch(page: Page): Promise<Figure> {
  // Opens both tabs before the timing, so that their first load isn't measured as a switch.
  await tab(page, 'Calendar').click();
  await tab(page, 'People').click();
  const times = await page.evaluate(async () => {
    const tabs = document.querySelectorAll('nav [role="tab"]');
    const measured: number[] = [];
    for (let round = 0; round < 60; round += 1) {
      const start = performance.now();
      // Goes round the tabs in order: with three of them, round 4 takes index 1.
      tabs[round % tabs.length]?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      measured.push(performance.now() - start);
    }
    return measured;
  });
  return duration('Switching between open tabs', median(times), 50);
}

/** The main thread's work for each step of a drag. */
async function measureColumnDrag(page: Page): Promise<Figure> {
  const figure = 'A frame while dragging a column';
  await tab(page, 'Mail').click();
  const resizer = page.getByRole('main').getByRole('separator').last();
  // Counts first, because `boundingBox` would wait for a missing element until its timeout.
  const box = (await resizer.count()) > 0 && (await resizer.boundingBox());
  if (!box) return { figure, value: 'not measured: the mail tab has no resizable column' };

  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const readBusyMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    // The counter is a running total in seconds, so only the difference of two readings tells the
    // work of a step. A missing counter gives NaN, which can't pass for 0 ms.
    return (metrics.find((metric) => metric.name === 'TaskDuration')?.value ?? Number.NaN) * 1000;
  };
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  const times: number[] = [];
  // Each step moves 2 px, so the column is dragged 120 px with the button held down.
  for (let step = 1; step <= 60; step += 1) {
    const before = await readBusyMs();
    await page.mouse.move(x + step * 2, y);
    // Waits for the frame that follows the move, so that its work is done before the second
    // reading.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))));
    times.push((await readBusyMs()) - before);
  }
  await page.mouse.up();
  return duration(figure, median(times), 16);
}

async function measureHeap(page: Page): Promise<Figure> {
  const session = await page.context().newCDPSession(page);
  async function readHeapAfterTabs(count: number): Promise<number> {
    for (let index = 0; index < count; index += 1) {
      // A new id for each round opens a tab of its own, not one that is already there.
      const id = crypto.randomUUID();
      // Chromium ignores a page's navigations beyond 200 in ten seconds, and each tab takes four.
      const pause = wait(220);
      await page.evaluate(`location.hash = '/mail-detail/mail/${id}'`);
      const opened = page.locator(`[role="tab"][id*="${id}"]`);
      await opened.press('Delete');
      // The tab must be gone before the next one opens or the heap is read, or it would count as
      // growth.
      await opened.waitFor({ state: 'detached' });
      // The timer has run since before the tab opened, so only the rest of the 220 ms passes here.
      // That allows about 45 tabs in ten seconds, or 180 navigations.
      await pause;
    }
    // Without this, garbage that is merely waiting to be collected would look like a leak.
    await session.send('HeapProfiler.collectGarbage');
    return (await session.send('Runtime.getHeapUsage')).usedSize / 2 ** 20;
  }
  // The first tabs load their code and fill the bounded caches.
  const before = await readHeapAfterTabs(25);
  const after = await readHeapAfterTabs(200);
  // From 40 MB to 43 MB is a growth of 7.5 %, which meets the aim of 10 %.
  const growth = (after / before - 1) * 100;
  return {
    figure: 'Heap after opening and closing 200 tabs',
    value: `${before.toFixed(1)} MB to ${after.toFixed(1)} MB, ${growth.toFixed(1)} %`,
    aim: atMost(growth, 10, '%'),
  };
}
