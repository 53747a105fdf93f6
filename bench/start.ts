/*
 * Compares the start of the client with that of a bare browser on the same display. One start with
 * an empty home directory is reported separately, then seven rounds start both in turn, so that a
 * change in the machine's load touches both. The medians of these rounds give the ratio, which may
 * be 1.5 at most. Display and home directory serve all starts and are removed after the last.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildForThisRun } from '../scripts/buildApplication.ts';
import { startApplication } from '../tests/e2e/support/startApplication.ts';
import { startDisplay } from '../tests/e2e/support/startDisplay.ts';
import { startBareBrowser } from './host.ts';
import { atMost, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';

export const name = 'Start of the client';

/** From the start of the process to a login page that takes an email address. */
export async function run(): Promise<Figure[]> {
  await buildForThisRun();
  const display = await startDisplay();
  const home = await mkdtemp(join(tmpdir(), 'bench-start-'));
  const environment = { ...process.env, DISPLAY: display.name, HOME: home };
  // Has to come before the loop, as the home directory is empty only now.
  const first = await startClient(home, display.name);
  const later: number[] = [];
  const bare: number[] = [];
  for (let round = 0; round < 7; round += 1) {
    bare.push(await startBareBrowser(join(home, 'bare'), environment));
    later.push(await startClient(home, display.name));
  }
  await display.stop();
  await rm(home, { recursive: true, force: true });
  const ratio = (median(later) / median(bare)).toFixed(2);
  return [
    {
      figure: 'Start to a usable window, beside the bare browser',
      value: `${median(later).toFixed()} ms, ${ratio} times ${median(bare).toFixed()} ms`,
      aim: atMost(median(later) / median(bare), 1.5, 'times'),
    },
    {
      figure: 'The very first start, with an empty home directory',
      value: `${first.toFixed()} ms`,
    },
  ];
}

async function startClient(home: string, display: string): Promise<number> {
  // Wall-clock time, because the page's paint time below is also counted from the epoch.
  // `performance.now` counts from a different origin in each process.
  const begin = Date.now();
  const application = startApplication({ home, display });
  const page = await application.page('loginV2');
  await page.getByRole('textbox').waitFor();
  // The page itself knows when it rendered, however late this process comes to ask.
  const drawn = await page.waitForFunction(() => {
    const [paint] = performance.getEntriesByName('first-contentful-paint');
    // Zero keeps the wait going until the paint is recorded. With a start at 5,000, an origin of
    // 5,400 and a paint at 350, the result is 750 ms.
    return paint ? performance.timeOrigin + paint.startTime : 0;
  });
  const duration = (await drawn.jsonValue()) - begin;
  await application.quit();
  return duration;
}
