/*
 * Measures how long the sidebar takes to build and how long a click takes to move its selection.
 * `timeClick` does the timing inside the page, from a click until an element matches a second
 * selector, and the other functions are sequences of such clicks. The selection is measured twice,
 * before and after `expandAll`, so the order of the calls decides what the two figures mean.
 */
import { sampleEmail as email } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { duration, type Figure } from '../support/figure.ts';
import { median } from '../support/median.ts';
import { withDesktop } from '../support/withDesktop.ts';

const groups = 50;
/**
 * With the group's own row, that makes 50 × (1 + 99) = 5,000 rows.
 */
const foldersPerGroup = 99;

/** The sidebar of the built application, with 5,000 folders in 50 groups. */
export function measureSidebar(): Promise<Figure[]> {
  return withDesktop(({ service, inClient }) => {
    service.control.fillFolders({ email, groups, foldersPerGroup });
    return inClient(async (page) => {
      await page.locator(`[aria-label="Group ${groups}"]`).waitFor({ timeout: 120_000 });
      await page.waitForTimeout(3000);
      const build = await measureBuild(page);
      const selection = await measureSelection(page);
      await expandAll(page);
      return [
        duration('Sidebar of 5,000 folders: render on expanding the column', build, 50),
        duration('Sidebar: click to new selection', selection, 16),
        duration('The same with all 5,000 rows shown', await measureSelection(page), 16),
      ];
    });
  });
}

/** Clicks an element and returns the time until another one exists and is laid out. */
function timeClick(page: Page, clicked: string, awaited: string): Promise<number> {
  return page.evaluate(
    ([clickedSelector, awaitedSelector]) =>
      new Promise<number>((resolve, reject) => {
        const target = document.querySelector<HTMLElement>(clickedSelector);
        if (!target) return reject(new Error(`Not found: ${clickedSelector}`));
        const observer = new MutationObserver(() => {
          // Reading the rectangle forces layout within the measured time. A rectangle is always
          // truthy, so the function returns here only while the element is missing. The awaited
          // selector must not match before the click, or any change in the document would end the
          // wait.
          if (!document.querySelector(awaitedSelector)?.getBoundingClientRect()) return;
          observer.disconnect();
          resolve(performance.now() - start);
        });
        observer.observe(document.body, { subtree: true, childList: true, attributes: true });
        // The callback above can use `start` because mutation observers are called in a microtask,
        // after this function has finished.
        const start = performance.now();
        target.click();
      }),
    [clicked, awaited] as const,
  );
}

/** Expanding the collapsed column mounts the sidebar anew. */
async function measureBuild(page: Page): Promise<number> {
  const times: number[] = [];
  const expand = '[aria-label="Expand the sidebar"]';
  for (let round = 0; round < 7; round++) {
    // Collapsing is untimed preparation: the expand button it waits for is the one that the timed
    // click needs.
    await timeClick(page, '[aria-label="Collapse the sidebar"]', expand);
    await page.waitForTimeout(300);
    times.push(await timeClick(page, expand, `[aria-label="Group ${groups}"]`));
    await page.waitForTimeout(300);
  }
  return median(times);
}

/** Includes the route change and the list's first render, which happen in the same task. */
async function measureSelection(page: Page): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 11; round++) {
    // Even rounds click Spam and odd ones Sent, so the selection moves with each click.
    const item = `[role="treeitem"][aria-label="${round % 2 ? 'Sent' : 'Spam'}"]`;
    // The selector tests only that the attribute exists, so this relies on unselected items not
    // having `aria-selected` at all.
    times.push(await timeClick(page, `${item} > div`, `${item}[aria-selected]`));
    await page.waitForTimeout(300);
  }
  // The last of the 11 rounds, number 10, selects Spam, and the next run begins with Spam again.
  // Moving to Drafts keeps that first click from hitting an item that is already selected.
  await timeClick(page, '[aria-label="Drafts"] > div', '[aria-label="Drafts"][aria-selected]');
  return median(times);
}

async function expandAll(page: Page): Promise<void> {
  // Takes one group at a time and waits for its first folder, such as "Folder 7.1" for group 7.
  // The groups must be collapsed beforehand, as the click is on a toggle.
  for (let group = 1; group <= groups; group++) {
    const toggle = `[aria-label="Group ${group}"] [data-expand-toggle]`;
    await timeClick(page, toggle, `[aria-label="Folder ${group}.1"]`);
  }
  await page.waitForTimeout(2000);
}
