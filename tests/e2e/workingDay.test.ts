import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { buildApplication } from '../../scripts/buildApplication.ts';
import { getRunFolder } from '../../scripts/getRunFolder.ts';
import { setUpTestDesktop } from './support/desktop.ts';
import { inboxRows, tab, waitForMail } from './support/mainWindow.ts';
import { waitForStoredTabs } from './support/storedTabs.ts';
import { startWorkingDay, workThroughDay } from './support/workingDay.ts';

const desktop = setUpTestDesktop();

// React reports misuse in its development build only.
const usualBuild = process.env.CORVANE_BUILD_FOLDER;
beforeAll(async () => {
  const folder = getRunFolder('.local/builds');
  await buildApplication('local', folder, 'development');
  process.env.CORVANE_BUILD_FOLDER = folder;
}, 180_000);
afterAll(() => {
  process.env.CORVANE_BUILD_FOLDER = usualBuild;
});

const expectedMessages = [
  // People without a picture.
  'Failed to load resource: the server responded with a status of 404',
  // While the service is away. Chromium reports the request that was cut off as not permitted.
  'net::ERR_',
  // A person's picture that isn't kept yet.
  'Failed to load resource: the server responded with a status of 502',
  'Permission was denied for this request to access the `loopback` address space',
  // Our menus are written as elements, which antd advises against.
  'There exists deprecated usage in your code: {Menu',
];

/** Collects errors, warnings and texts without a translation while the page is used. */
async function watchForFaults(page: Page): Promise<() => Promise<string[]>> {
  const faults: string[] = [];
  page.on('pageerror', (error) => faults.push(String(error)));
  page.on('console', (message) => {
    const text = message.text();
    if (!['error', 'warning'].includes(message.type())) return;
    if (expectedMessages.some((expected) => text.includes(expected))) return;
    faults.push(`${text} (${message.location().url})`);
  });
  const untranslated = await page.evaluateHandle(() => {
    const found = new Set<string>();
    const check = (text: string | null | undefined) => {
      // A missing text shows as its key, such as "mail.list.empty".
      if (text && /^[a-z][a-zA-Z]+(\.[a-zA-Z][a-zA-Z0-9_-]+){2,}$/.test(text.trim()))
        found.add(text);
    };
    const scan = (node: Node) => {
      const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
      while (texts.nextNode()) check(texts.currentNode.textContent);
      if (!(node instanceof Element)) return;
      for (const element of [
        node,
        ...node.querySelectorAll('[aria-label], [title], [placeholder]'),
      ])
        for (const name of ['aria-label', 'title', 'placeholder'])
          check(element.getAttribute(name));
    };
    scan(document.body);
    new MutationObserver((changes) => {
      for (const { addedNodes } of changes) for (const node of addedNodes) scan(node);
    }).observe(document.body, { childList: true, subtree: true });
    return found;
  });
  return async () => [...faults, ...(await untranslated.evaluate((found) => [...found]))];
}

it('gets a user with two accounts through a day', async () => {
  const day = await startWorkingDay(desktop);
  const { application, page } = day;
  const readFaults = await watchForFaults(page);

  await workThroughDay(desktop, day);
  expect(await readFaults()).toEqual([]);

  // Tomorrow everything is where it was.
  await waitForStoredTabs(desktop, page);
  await application.quit();
  const next = await desktop.start().page('index');
  const readFaultsOfNext = await watchForFaults(next);
  await tab(next, 'Settings').waitFor();
  await tab(next, 'Mail').click();
  await waitForMail(next);
  await inboxRows(next).filter({ hasText: 'Back again' }).waitFor();
  expect(await readFaultsOfNext()).toEqual([]);
}, 600_000);
