import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { staff } from '../../dev-service/directory/directory.ts';
import { chooseFile } from '../support/chooseFile.ts';
import { duration, type Figure } from '../support/figure.ts';
import type { BenchDesktop } from '../support/withDesktop.ts';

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
function recordKeyTimes(body: HTMLElement): number[] {
  const times: number[] = [];
  let handled = 0;
  addEventListener(
    'keydown',
    ({ timeStamp }) => {
      const noteHandled = () => {
        handled = performance.now() - timeStamp;
      };
      // After the editor's own listener, which lets the event go no further. The page renders its
      // response in a microtask.
      body.addEventListener('input', () => queueMicrotask(noteHandled), { once: true });
      requestAnimationFrame(() => {
        const frameStart = performance.now();
        const beforeFrame = handled;
        setTimeout(() => times.push(beforeFrame + performance.now() - frameStart));
      });
    },
    true,
  );
  return times;
}

/** Runs in the page: attaches a file and resolves when it has been uploaded. */
async function upload(body: HTMLElement, file: File): Promise<void> {
  const clipboardData = new DataTransfer();
  clipboardData.items.add(file);
  body.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  const isUploading = () => body.closest('section')?.querySelector('progress') != null;
  // A search by the driver would take longer than a key.
  const wait = () => new Promise((resolve) => setTimeout(resolve, 50));
  while (!isUploading()) await wait();
  while (isUploading()) await wait();
}

/** The service's time for each block of 5 MB, of which two are under way. */
const lineSpeeds = [
  { name: 'as fast as this machine can', blockMs: 0 },
  { name: 'at 200 Mbit/s', blockMs: 400 },
];

async function measureKeysDuringUploads(
  page: Page,
  { service, home }: BenchDesktop,
  body: Locator,
): Promise<Figure[]> {
  const path = join(home, 'survey.bin');
  await writeFile(path, new Uint8Array(100 * 1024 ** 2));
  const file = await chooseFile(page, path);
  const times = await body.evaluateHandle(recordKeyTimes);
  const figures: Figure[] = [];
  for (const { name, blockMs } of lineSpeeds) {
    service.control.delay({ request: 'AttachmentUploadChunk', milliseconds: blockMs });
    let isUploading = true;
    const uploading = body.evaluate(upload, file).finally(() => {
      isUploading = false;
    });
    await body.focus();
    await times.evaluate((all) => all.splice(0));
    while (isUploading) await page.keyboard.type('berth ', { delay: 20 });
    await uploading;
    const sorted = (await times.jsonValue()).sort((a, b) => a - b);
    figures.push(
      duration(
        `A key during a 100 MB upload, ${name} (95th percentile of ${sorted.length})`,
        sorted[Math.floor(sorted.length * 0.95)] ?? Number.NaN,
        16,
      ),
    );
  }
  return figures;
}

export async function measureFields(page: Page, desktop: BenchDesktop): Promise<Figure[]> {
  const compose = page.getByRole('region', { name: 'New mail', exact: true });
  const body = compose.getByRole('textbox', { name: 'Message body' });
  await page.getByRole('button', { name: 'New mail', exact: true }).first().click();
  await body.waitFor();
  const keyFigures = await measureKeysDuringUploads(page, desktop, body);

  // The sample directory is small, so most of the names are looked up and not found.
  const names = Array.from({ length: 500 }, (_, i) => staff[i]?.name ?? `Visitor ${i}`);
  const longestTask = await compose
    .getByRole('combobox', { name: 'To', exact: true })
    .evaluate(timeLongestTask, names);
  await page.locator('[role="tab"]').first().click();

  return [...keyFigures, duration('500 pasted names, longest task', longestTask, 50)];
}
