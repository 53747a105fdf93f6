/*
 * Measures the main thread's work while a user pauses after typing in the description of a large
 * calendar event. It opens a new event in the desktop application, pastes the content, and then
 * repeats a cycle of two keys and a pause.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { openModule } from '../../tests/e2e/support/mainWindow.ts';
import { bodyOf } from '../editor/typing.ts';
import { duration, type Figure } from '../support/figure.ts';
import { watchMainThreadCpu } from '../support/mainThreadCpu.ts';
import { median } from '../support/median.ts';
import { withDesktop } from '../support/withDesktop.ts';

const kilobytes = 340;

/** Runs in the page. */
function paste(body: HTMLElement, html: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/html', html);
  body.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
}

async function measurePause(page: Page): Promise<number> {
  const body = page.getByRole('textbox', { name: 'Description' });
  // The click puts the focus into the description, where the keys typed below must arrive.
  await body.click();
  await body.evaluate(paste, bodyOf(kilobytes));
  // The paste has been handled once its table is in the document; typing starts after that.
  await body.locator('table').first().waitFor();
  const readCpu = await watchMainThreadCpu(page);
  const times: number[] = [];
  for (let round = 0; round < 7; round++) {
    await page.keyboard.type('ab');
    // Not yet a pause.
    await wait(300);
    // The difference of two readings leaves out the keys and the first 300 ms. What counts is the
    // CPU time spent in the following 1.5 seconds, not their length.
    const start = await readCpu();
    await wait(1500);
    times.push((await readCpu()) - start);
  }
  return median(times);
}

/** What a user who goes on typing after a pause may have to wait for. */
export function measureTypingPause(): Promise<Figure[]> {
  return withDesktop((desktop) =>
    desktop.inClient(async (page) => {
      await openModule(page, 'Calendar');
      await page.getByRole('button', { name: 'New event', exact: true }).click();
      const label = `CPU time of a pause in typing, in an event of ${kilobytes} KB`;
      return [duration(label, await measurePause(page), 50)];
    }),
  );
}
