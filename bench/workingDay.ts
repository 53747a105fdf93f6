import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { sampleEmail as email } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { hasGraphicsProcessor } from '../src/main/host/browser/browserProcess.ts';
import { startBareBrowser } from './host.ts';
import { atMost, type Figure } from './support/figure.ts';
import { median } from './support/median.ts';
import { readCpuMs, readMegabytes, readMemoryParts, sum } from './support/processUsage.ts';
import { withDesktop } from './support/withDesktop.ts';
import { runMixedActions } from './workingDay/mixedActions.ts';

export const name = 'The whole client, signed in, with 200,000 mails';

const inboxId = '2';
const memorySettleMs = 10_000;
/** Longer than a start takes. */
const startMs = 4000;
/** Some 15 seconds after heavy work, V8 shrinks its heaps once, which is not idle load. */
const idleSettleMs = 20_000;
const idleMs = 20_000;
/** They load the code of what they open, and fill the bounded caches. */
const firstActions = 100;
const allActions = 2000;

export function run(): Promise<Figure[]> {
  return withDesktop(async ({ service, home, display, inClient }) => {
    service.control.fillMailbox({ email, mails: 200_000, folderId: inboxId });
    const bareHome = join(home, 'bare');
    const environment = { ...process.env, DISPLAY: display, HOME: bareHome };
    const startBare = (beforeEnd?: () => Promise<unknown>) =>
      startBareBrowser(join(bareHome, 'profile'), environment, beforeEnd);

    let bareMemory = new Map<string, number>();
    await startBare(async () => {
      await wait(memorySettleMs);
      bareMemory = readMemoryParts();
    });
    // The first start creates the profile and the compile cache.
    await inClient(async () => undefined, 3000);

    const starts: number[] = [];
    const bareStarts: number[] = [];
    for (let round = 0; round < 7; round += 1) {
      bareStarts.push(await startBare());
      const begin = Date.now();
      starts.push((await inClient(readFirstRowsTime, 0, startMs)) - begin);
    }

    return inClient(async (page) => {
      const memory = readMemoryParts();
      await wait(idleSettleMs);
      const cpuBefore = readCpuMs();
      await wait(idleMs);
      const idlePercent = ((readCpuMs() - cpuBefore) / idleMs) * 100;
      return [
        besideBareBrowser('Start to first rows', median(starts), median(bareStarts), 'ms', 2),
        besideBareBrowser(
          'Memory of all processes',
          sum(memory.values()),
          sum(bareMemory.values()),
          'MB',
          1.3,
        ),
        { figure: "Its parts, and the bare browser's", value: compareParts(memory, bareMemory) },
        {
          figure: 'Idle CPU of all processes',
          value: `${idlePercent.toFixed(2)} %`,
          aim: atMost(idlePercent, 0.5, '%'),
        },
        await measureGrowth(page),
      ];
    }, memorySettleMs);
  });
}

/** Such as "renderer 61 (21)", the largest first. */
function compareParts(memory: Map<string, number>, bareMemory: Map<string, number>): string {
  return [...memory]
    .sort(([, one], [, other]) => other - one)
    .map(([part, size]) => `${part} ${size.toFixed()} (${(bareMemory.get(part) ?? 0).toFixed()})`)
    .join(', ');
}

async function measureGrowth(page: Page): Promise<Figure> {
  async function readMemoryAfter(actions: number): Promise<number> {
    await runMixedActions(page, actions);
    await wait(idleSettleMs);
    return readMegabytes();
  }
  const before = await readMemoryAfter(firstActions);
  const after = await readMemoryAfter(allActions - firstActions);
  const growth = (after / before - 1) * 100;
  return {
    figure: `Memory from ${firstActions} to ${allActions} mixed actions`,
    value: `${before.toFixed()} MB to ${after.toFixed()} MB, ${growth.toFixed(1)} %`,
    aim: atMost(growth, 20, '%'),
  };
}

/** The page knows when it painted its rows, however late this process comes to ask. */
async function readFirstRowsTime(page: Page): Promise<number> {
  const time = await page.waitForFunction(() => {
    const [rows] = performance.getEntriesByName('mail-list:first-rows');
    // The rows are in the first frame or a later one; this entry says when that reached the screen.
    const [paint] = performance.getEntriesByName('first-contentful-paint');
    return rows && paint && performance.timeOrigin + Math.max(rows.startTime, paint.startTime);
  });
  return Number(await time.jsonValue());
}

/** Graphics drivers take much of the bare browser's memory, so it starts as the client's does. */
const graphics = hasGraphicsProcessor ? 'with' : 'without';

function besideBareBrowser(
  figure: string,
  measured: number,
  bare: number,
  unit: string,
  limit: number,
): Figure {
  const ratio = measured / bare;
  return {
    figure: `${figure}, beside the bare browser (both ${graphics} a graphics processor)`,
    value: `${measured.toFixed()} ${unit}, ${ratio.toFixed(2)} times ${bare.toFixed()} ${unit}`,
    aim: atMost(ratio, limit, 'times'),
  };
}
