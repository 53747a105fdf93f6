/*
 * Times the start of a desktop application against that of the browser alone, and reports what the
 * application measures in its own pages. Five rounds each start a bare browser and then the
 * application as a child process, on one shared display and with a temporary home folder. The
 * child reports over its IPC channel in a fixed order: a message once its page runs, then its
 * figures, then its exit. The medians of the start times and the figures of the first round become
 * the result.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { BrowserProcess } from '../src/main/host/browser/browserProcess.ts';
import { findChromium } from '../src/main/host/browser/findChromium.ts';
import { startDisplay } from '../tests/e2e/support/startDisplay.ts';
import type { PageFigures } from './host/application.ts';
import { atMost, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Desktop host';

export async function run(): Promise<Figure[]> {
  const display = await startDisplay();
  const folder = await mkdtemp(join(tmpdir(), 'bench-host-'));
  const environment = { ...process.env, DISPLAY: display.name, HOME: folder };
  const starts: number[] = [];
  const bareStarts: number[] = [];
  let figures: PageFigures | undefined;
  for (let round = 0; round < 5; round += 1) {
    // The rounds share their folders, so later starts find what the earlier ones have written
    // there.
    bareStarts.push(await startBareBrowser(join(folder, 'bare'), environment));
    const application = await startApplication(environment);
    starts.push(application.start);
    figures ??= application.figures;
  }
  await display.stop();
  await rm(folder, { recursive: true, force: true });
  if (!figures) throw new Error('The pages measured nothing');
  const { smallCall, largeResponse, largeFetch, longestWait, longestWaitAlone } = figures;
  // Ratios make the aims depend less on the machine: medians of 600 ms and 500 ms give 1.20 times,
  // within the aim of 1.5.
  return [
    {
      figure: 'Start to a window that responds, beside the bare browser',
      value: `${median(starts).toFixed()} ms, ${(median(starts) / median(bareStarts)).toFixed(2)} times`,
      aim: atMost(median(starts) / median(bareStarts), 1.5, 'times'),
    },
    {
      figure: 'Small call',
      value: `${smallCall.toFixed(2)} ms`,
      aim: atMost(smallCall, 1.5, 'ms'),
    },
    {
      figure: 'Response of 5 MB JSON, beside HTTP',
      value: `${largeResponse.toFixed()} ms, ${(largeResponse / largeFetch).toFixed(2)} times`,
      aim: atMost(largeResponse / largeFetch, 1.5, 'times'),
    },
    {
      figure: 'Longest wait of a small call while another window gets 100 MB',
      value: `${longestWait.toFixed()} ms; ${longestWaitAlone.toFixed()} ms without`,
      aim: atMost(longestWait, 50, 'ms'),
    },
  ];
}

/** The time that the browser alone needs to show a page. */
export async function startBareBrowser(
  folder: string,
  environment: NodeJS.ProcessEnv,
  beforeEnd?: () => Promise<unknown>,
): Promise<number> {
  const begin = performance.now();
  const browser = new BrowserProcess({
    program: findChromium(environment) ?? 'chromium',
    dataFolder: folder,
    switches: [],
    disabledFeatures: [],
    environment,
    schemes: [],
  });
  const { pipe } = browser;
  const drawn = new Promise<void>((resolve) => {
    // This listener has to be in place before auto-attach is switched on below, or the page could
    // be attached unnoticed. Targets other than pages are ignored.
    pipe.browser.on('Target.attachedToTarget', async ({ sessionId, targetInfo }) => {
      if (targetInfo.type !== 'page') return;
      const page = pipe.session(sessionId);
      page.on('Page.lifecycleEvent', (event) => {
        if (event.name === 'firstContentfulPaint') resolve();
      });
      await page.send('Page.enable');
      await page.send('Page.setLifecycleEventsEnabled', { enabled: true });
    });
  });
  // With `flatten`, the attached page shares this connection and is told apart by its session id,
  // which `pipe.session` takes above.
  await pipe.browser.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  });
  await drawn;
  // The clock is read before `beforeEnd` and the shutdown, so neither counts as start time.
  const time = performance.now() - begin;
  await beforeEnd?.();
  await browser.end();
  return time;
}

async function startApplication(
  environment: NodeJS.ProcessEnv,
): Promise<{ start: number; figures: PageFigures }> {
  const begin = performance.now();
  const application = spawn(process.execPath, [join(import.meta.dirname, 'host/application.ts')], {
    env: environment,
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  });
  // The first message ends the timed start. The second carries the figures and comes only after
  // the page has measured, so waiting for it from here on is early enough.
  await once(application, 'message');
  const start = performance.now() - begin;
  const [figures] = await once(application, 'message');
  await once(application, 'exit');
  return { start, figures: figures as PageFigures };
}
