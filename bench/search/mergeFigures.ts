/*
 * Drives a mail merge through the page's own dialog and reports how long the main thread was
 * blocked at four moments. An observer of long tasks is wrapped around the clicks or the scrolling
 * of each moment, and the longest duration it saw becomes a figure with a limit of 50 ms. The
 * moments build on each other: the sheet has to be shown before it can scroll, and accepted before
 * the preview can open.
 */
import type { Locator, Page } from 'playwright-core';
import { duration, type Figure } from '../support/figure.ts';

const rowCount = 10_000;

/** The longest task of the page while `work` runs. Tasks under 50 ms are not reported. */
async function findLongestTask(page: Page, work: () => Promise<unknown>): Promise<number> {
  const watch = await page.evaluateHandle(() => {
    // Without this zero, `Math.max` would give -Infinity when no task reached 50 ms.
    const durations = [0];
    const observer = new PerformanceObserver((tasks) => {
      durations.push(...tasks.getEntries().map((task) => task.duration));
    });
    observer.observe({ type: 'longtask' });
    return { durations, observer };
  });
  await work();
  // Entries reach the observer some time after their task has ended, so the last ones need this
  // pause before `disconnect`.
  await page.waitForTimeout(300);
  return watch.evaluate(({ durations, observer }) => {
    observer.disconnect();
    return Math.max(...durations);
  });
}

const scrollThrough = (list: Locator) =>
  list.evaluate(async (scroller) => {
    for (let frame = 1; frame <= 200; frame++) {
      // Reads the height anew for each frame, so that a list that grows while scrolling is still
      // followed to its end.
      scroller.scrollTop = (scroller.scrollHeight * frame) / 200;
      await new Promise(requestAnimationFrame);
    }
  });

export async function measureMerge(page: Page): Promise<Figure[]> {
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const rows = page.locator('[role="dialog"] [aria-label="Recipients"]');
  const lines = Array.from(
    { length: rowCount },
    (_, row) => `guest${row}@port.example,Guest ${row},Operations,Planner,May,4200,21,3950`,
  );
  const csv = ['Email address,Name,Department,Position,Month,Base pay,Days,Pay', ...lines].join(
    '\n',
  );

  await page.keyboard.press('Escape');
  await page.getByRole('tab', { name: 'Mail', exact: true }).click();
  await button('Mail merge').click();
  await button('Add recipients from a sheet').click();
  await button('Choose a file').waitFor();
  await page.waitForTimeout(1000);
  // The file is made before the measurement, so that building it doesn't count as a long task of
  // the upload.
  const dataTransfer = await page.evaluateHandle((text) => {
    const dropped = new DataTransfer();
    dropped.items.add(new File([text], 'Guests.csv'));
    return dropped;
  }, csv);
  const upload = await findLongestTask(page, async () => {
    await page.locator('[role="dialog"] [role="status"]').dispatchEvent('drop', { dataTransfer });
    await rows.locator('td[title]').first().waitFor();
  });
  const sheetScroll = await findLongestTask(page, () => scrollThrough(rows));

  await button('Use this sheet').click();
  await button('Write the mail').click();
  // Looked up beforehand, so that the search for the button stays out of the measured work.
  const previewButton = await button('Preview').elementHandle();
  const preview = await findLongestTask(page, async () => {
    await previewButton?.click();
    await page.locator('[role="dialog"] h2').waitFor();
  });
  const previewScroll = await findLongestTask(page, () => scrollThrough(rows));

  return [
    duration('Merge: longest task while the sheet uploads and shows', upload, 50),
    duration('Merge: longest task while the sheet scrolls', sheetScroll, 50),
    duration('Merge: longest task while the preview opens', preview, 50),
    duration('Merge: longest task while its recipients scroll', previewScroll, 50),
  ];
}
