import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { tab } from '../../tests/e2e/support/mainWindow.ts';
import { duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';

/** A user looks at the inbox before writing, which is when the editor is prefetched. */
const readingTimeMs = 5000;

/** Runs in the page: from the click to the end of the first frame that has the editor and a caret. */
function timeClickToCaret(button: HTMLElement): Promise<number> {
  const start = performance.now();
  button.click();
  return new Promise((resolve) => {
    requestAnimationFrame(function check() {
      const composePage = document.activeElement?.closest('section[aria-label="New mail"]');
      const isReady = composePage?.querySelector('[contenteditable="true"]');
      if (isReady) setTimeout(() => resolve(performance.now() - start));
      else requestAnimationFrame(check);
    });
  });
}

async function openAndClose(page: Page): Promise<number> {
  const newMail = page.getByRole('button', { name: 'New mail', exact: true }).first();
  const milliseconds = await newMail.evaluate(timeClickToCaret);
  await tab(page, 'New mail').press('Delete');
  await tab(page, 'New mail').waitFor({ state: 'detached' });
  await wait(300);
  return milliseconds;
}

export async function measureOpening(page: Page): Promise<Figure[]> {
  await wait(readingTimeMs);
  const first = await openAndClose(page);
  const later: number[] = [];
  for (let round = 0; round < 9; round++) later.push(await openAndClose(page));
  return [
    duration('New mail, click to caret, the first time', first, 170),
    duration('New mail, click to caret, later (median)', median(later), 100),
  ];
}
