/*
 * Measures the mail list of the built application: opening a folder, moving the selection,
 * scrolling, and what a new mail makes it request again. The mailbox is filled once, and then
 * `inClient` runs twice: first for the timings, then, with a changed policy, for the new mail. The
 * clocks run inside the page, so the round trips between this process and the browser don't count.
 * The steps of a run build on each other, since each starts from the folder that the one before
 * has left open.
 */
import { sampleEmail as email } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import type { DevService } from '../../dev-service/index.ts';
import { atMost, duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';
import { withDesktop } from '../support/withDesktop.ts';

const settleMs = 2000;
const largeFolderId = '104';
const largeFolder = `folder-${largeFolderId}`;
const list = '[role="grid"][aria-label="Mail list"]';

/** The list of the built application, on a folder of 200,000 mails. */
export function measureList(): Promise<Figure[]> {
  return withDesktop(async ({ service, inClient }) => {
    service.control.fillMailbox({ email, mails: 200_000, folderId: largeFolderId });
    const regular = await inClient(
      async (page) => [
        ...(await measureFolderSwitch(page)),
        await measureArrowKey(page),
        ...(await measureScrolling(page)),
      ],
      settleMs,
    );
    // Set only now, so that the figures above are measured without this policy.
    service.control.setPolicy({ email, features: { mailListDefaultSortByDateDesc: 'true' } });
    return [...regular, ...(await inClient((page) => measureNewMail(page, service), settleMs))];
  });
}

/** From the change of route to the painted frame with the folder's first rows. */
function openFolder(page: Page, navInfo: string): Promise<number> {
  return page.evaluate(async (folder) => {
    // The first row's id tells when the new folder has arrived. The folder must therefore begin
    // with another mail than the one shown before; opening the same folder twice in a row would
    // wait forever.
    const firstId = () => document.querySelector('[data-mail-id]')?.getAttribute('data-mail-id');
    const previousId = firstId();
    const start = performance.now();
    location.hash = `/mail/${folder}/all`;
    do await new Promise(requestAnimationFrame);
    while (!firstId() || firstId() === previousId);
    // Animation frame callbacks run before their frame is painted. A timer set from there lets the
    // paint come first.
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - start;
  }, navInfo);
}

async function measureFolderSwitch(page: Page): Promise<Figure[]> {
  const first = await openFolder(page, largeFolder);
  const later: number[] = [];
  // Going through the inbox changes the first row, which `openFolder` waits for. The very first
  // opening stays out of the median and has a looser aim, 120 ms against 35.
  for (let round = 0; round < 7; round++) {
    await openFolder(page, 'inbox');
    later.push(await openFolder(page, largeFolder));
  }
  return [
    duration('Opening the folder to first rows, first time', first, 120),
    duration('Opening the folder to first rows, again', median(later), 35),
  ];
}

async function measureArrowKey(page: Page): Promise<Figure> {
  await page.locator(list).focus();
  const times = await page.locator(list).evaluate(async (viewport) => {
    const openRow = () => viewport.querySelector('[aria-current="true"]');
    const measured: number[] = [];
    for (let press = 0; press < 41; press++) {
      // The pause lets work left over from the last key finish, so that it doesn't count towards
      // the next one.
      await new Promise((resolve) => setTimeout(resolve, 100));
      const previous = openRow();
      const key = { key: 'ArrowDown', code: 'ArrowDown', bubbles: true, cancelable: true };
      const start = performance.now();
      viewport.dispatchEvent(new KeyboardEvent('keydown', key));
      // Polls with messages because nested timers are held back to at least 4 ms, a quarter of the
      // 16 ms aim. The comparison is between elements, so the selection has to move to a different
      // row element.
      while (openRow() === previous)
        await new Promise((resolve) => {
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = resolve;
          port2.postMessage(0);
        });
      // Forces the layout, so that its cost is within the measured time.
      openRow()?.getBoundingClientRect();
      measured.push(performance.now() - start);
    }
    return measured;
  });
  return duration('Moving the selection by key, with layout', median(times), 16);
}

async function measureScrolling(page: Page): Promise<Figure[]> {
  const { mostRows, longTasks } = await page.locator(list).evaluate(async (viewport) => {
    const durations: number[] = [];
    const observer = new PerformanceObserver((tasks) => {
      durations.push(...tasks.getEntries().map((task) => task.duration));
    });
    observer.observe({ type: 'longtask' });
    const rowHeight = viewport.querySelector('[data-mail-id]')?.clientHeight ?? 0;
    let rowCount = 0;
    // With rows of 60 px this scrolls to 1,200,000 px, one viewport height per frame. If no row is
    // in the document, the height is 0 and nothing is scrolled.
    while (viewport.scrollTop < 20_000 * rowHeight) {
      viewport.scrollTop += viewport.clientHeight;
      await new Promise(requestAnimationFrame);
      // Counted after each frame, as the highest number shows whether rows that were scrolled past
      // leave the document.
      rowCount = Math.max(rowCount, document.querySelectorAll('[data-mail-id]').length);
    }
    observer.disconnect();
    return { mostRows: rowCount, longTasks: durations };
  });
  // The 0 covers a run without long tasks, for which `Math.max` would return -Infinity. The
  // browser lists a task here only from 50 ms on.
  const longest = Math.max(0, ...longTasks);
  return [
    {
      figure: 'Scrolling through 20,000 rows, most rows in the document',
      value: `${mostRows}`,
      aim: atMost(mostRows, 99, 'rows'),
    },
    {
      figure: 'Scrolling through 20,000 rows a screen per frame, tasks above 50 ms',
      value: longest ? `${longTasks.length}, the longest ${longest} ms` : 'none',
      aim: atMost(longest, 50, 'ms'),
    },
  ];
}

async function measureNewMail(page: Page, { control }: DevService): Promise<Figure[]> {
  const countPageRequests = () => control.countRequests({}).MailListFolderMessages ?? 0;
  await openFolder(page, 'inbox');
  await openFolder(page, largeFolder);
  await page.locator(list).evaluate(async (viewport) => {
    // A hundred steps of 2000 px make the list load pages far down before it returns to the top.
    // The content must be higher than 200,000 px, or the loop would not end.
    while (viewport.scrollTop < 200_000) {
      viewport.scrollTop += 2000;
      await new Promise(requestAnimationFrame);
    }
    viewport.scrollTop = 0;
  });
  await page
    .getByRole('button', { name: /^(Today|Yesterday)/ })
    .first()
    .waitFor();
  // Requests that the scrolling started may still be under way; after this rest they count as
  // loaded, not as requested again.
  await page.waitForTimeout(1000);
  const loadedPages = countPageRequests();
  const from = { email: 'pilot@harbour.example' };
  control.receiveMail({ email, from, folderId: largeFolderId, subject: 'Just in' });
  await page.getByText('Just in').waitFor();
  // The row can appear before all requests that the new mail causes have gone out, so the count
  // waits longer.
  await page.waitForTimeout(2000);
  const reloaded = countPageRequests() - loadedPages;
  return [
    {
      figure: 'One new mail in a folder grouped by date, pages requested again',
      value: `${reloaded} of ${loadedPages}`,
      aim: atMost(reloaded, 3, 'pages, those of the groups in view'),
    },
  ];
}
