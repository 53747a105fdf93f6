import type { Page } from 'playwright-core';
import { staff } from '../../dev-service/directory/directory.ts';
import { duration, type Figure } from '../support/figure.ts';

/** Runs in the page: pastes names and resolves to the longest task until the last is completed. */
function timeLongestTask(input: HTMLElement, names: string[]): Promise<number> {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', names.join('; '));
  const field = input.closest('[role="grid"]');
  let last = performance.now();
  input.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  return new Promise((resolve) => {
    let longest = 0;
    const timer = setInterval(() => {
      longest = Math.max(longest, performance.now() - last);
      last = performance.now();
      if (field?.querySelector('[data-tone="checking"]')) return;
      clearInterval(timer);
      resolve(longest);
    });
  });
}

/**
 * Runs in the page: records how long each key waits and works, and how long its frame takes. What
 * lies between the two is idle: Chromium holds timers back after a key until the display's next frame.
 */
function recordKeyTimes(): number[] {
  const times: number[] = [];
  let handled = 0;
  addEventListener(
    'keydown',
    ({ timeStamp }) => {
      const noteHandled = () => {
        handled = performance.now() - timeStamp;
      };
      // The page renders its response in a microtask.
      addEventListener('input', () => queueMicrotask(noteHandled), { once: true });
      requestAnimationFrame(() => {
        const frameStart = performance.now();
        setTimeout(() => times.push(handled + performance.now() - frameStart));
      });
    },
    true,
  );
  return times;
}

function pasteLargeFile(body: HTMLElement): void {
  const clipboardData = new DataTransfer();
  clipboardData.items.add(new File([new Uint8Array(100 * 1024 ** 2)], 'survey.bin'));
  body.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
}

export async function measureFields(page: Page): Promise<Figure[]> {
  const compose = page.getByRole('region', { name: 'New mail', exact: true });
  const body = compose.getByRole('textbox', { name: 'Message body' });
  await page.getByRole('button', { name: 'New mail', exact: true }).first().click();
  await body.waitFor();

  const times = await page.evaluateHandle(recordKeyTimes);
  await body.evaluate(pasteLargeFile);
  const progress = compose.locator('progress');
  await progress.waitFor({ state: 'attached' });
  await body.focus();
  while ((await progress.count()) > 0) await page.keyboard.type('berth ', { delay: 20 });
  const sorted = (await times.jsonValue()).sort((a, b) => a - b);

  // The sample directory is small, so most of the names are looked up and not found.
  const names = Array.from({ length: 500 }, (_, i) => staff[i]?.name ?? `Visitor ${i}`);
  const longestTask = await compose
    .getByRole('combobox', { name: 'To', exact: true })
    .evaluate(timeLongestTask, names);
  await page.locator('[role="tab"]').first().click();

  return [
    duration(
      `A key during a 100 MB upload (95th percentile of ${sorted.length})`,
      sorted[Math.floor(sorted.length * 0.95)] ?? Number.NaN,
      16,
    ),
    duration('500 pasted names, longest task', longestTask, 50),
  ];
}
