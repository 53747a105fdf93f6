import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { colleagueEmail, sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { buildApplication } from '../../scripts/buildApplication.ts';
import { getRunFolder } from '../../scripts/getRunFolder.ts';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';
import { inboxRows, offlineTag, openModule, tab, waitForMail } from './support/mainWindow.ts';
import { goToSettingsPage, importChosenFile, openSettings } from './support/settings.ts';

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
    if (!expectedMessages.some((expected) => text.includes(expected))) faults.push(text);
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

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const readingPane = (page: Page) => page.getByRole('region', { name: 'Reading pane' });
const compose = (page: Page) => page.getByRole('region', { name: 'New mail', exact: true });
const inboxOf = (page: Page, email: string) =>
  page
    .getByRole('tree', { name: email })
    .getByRole('treeitem', { name: /^Inbox/ })
    .first();
async function openMail(page: Page, subject: string) {
  await inboxRows(page).filter({ hasText: subject }).first().click();
  await readingPane(page).getByRole('heading', { name: subject }).waitFor();
}

it('gets a user with two accounts through a day', async () => {
  const archives = join(desktop.home, 'Archives');
  const dialog = join(desktop.home, 'dialog');
  await mkdir(archives);
  const choose = (path: string) => writeFile(dialog, `#!/bin/sh\necho '${path}'`, { mode: 0o755 });
  await choose(archives);
  const environment = { HOST_DIALOG_PROGRAM: dialog };
  const accounts = [sampleEmail, colleagueEmail];
  const { application, page } = await desktop.startSignedIn({ accounts, environment });
  await waitForMail(page);
  const readFaults = await watchForFaults(page);

  // Triage: read, walk on with the arrow keys, flag, delete.
  await openMail(page, 'August figures');
  await readingPane(page).frameLocator('iframe').getByText('Hi Clara').first().waitFor();
  await page.keyboard.press('ArrowDown');
  await readingPane(page)
    .getByRole('heading', { name: /^Berth 3 closed/ })
    .waitFor();
  await page.keyboard.press('Delete');
  await inboxRows(page).filter({ hasText: 'Berth 3 closed' }).waitFor({ state: 'detached' });

  // Search by keyboard, and come back.
  await page.keyboard.press('Control+Shift+F');
  await page.keyboard.type('crane');
  await page.keyboard.press('Enter');
  const results = page.getByRole('region', { name: 'Results' });
  await results.locator('mark').first().waitFor();
  await tab(page, 'Mail').click();

  // Reply with a file from the drive.
  await openMail(page, 'Lunch?');
  await readingPane(page).getByRole('button', { name: 'Reply', exact: true }).first().click();
  await compose(page).getByRole('textbox', { name: 'Message body' }).waitFor();
  await page.keyboard.type('Gladly. The berth plan is attached.');
  await compose(page).getByRole('button', { name: 'Attach', exact: true }).click();
  await page.getByText('Files from Drive').click();
  await page.getByRole('dialog').getByRole('checkbox', { name: 'Berth plan.csv' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  await compose(page).getByText('Berth plan.csv').waitFor();
  await page.keyboard.press('Control+Enter');
  const question = page.getByRole('dialog', { name: 'Send this mail?' });
  await question.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Mail sent').waitFor();
  // It is in the second account's inbox.
  await inboxOf(page, colleagueEmail).click();
  await inboxRows(page).filter({ hasText: 'Re: Lunch?' }).waitFor();
  const reply = await loadReceivedMail(desktop, colleagueEmail, 'Re: Lunch?');
  expect(reply.body).toContain('The berth plan is attached.');
  expect(JSON.stringify([reply.attachList, reply.bigAttachList])).toContain('Berth plan.csv');
  await inboxOf(page, sampleEmail).click();

  // Accept an invitation, and find it in the calendar.
  await openMail(page, 'Invitation: Planning for quay 4');
  await button(page, 'Accept').click();
  await button(page, 'Accepted').waitFor();

  // Look a colleague up.
  await openModule(page, 'People');
  await page.getByPlaceholder('Search by name or email address').fill('hartog');
  await page.getByText('willem.hartog@northmere.example').first().click();
  await page.getByRole('heading', { name: 'Willem Hartog' }).waitFor();

  // Go offline and come back.
  await tab(page, 'Mail').click();
  const startService = await desktop.stopService();
  await offlineTag(page).waitFor();
  await openMail(page, 'August figures');
  await readingPane(page).frameLocator('iframe').getByText('Hi Clara').first().waitFor();
  await startService();
  await offlineTag(page).waitFor({ state: 'detached' });
  desktop.service.control.receiveMail({
    email: sampleEmail,
    from: { name: 'Omar', email: 'omar@harbour.example' },
    subject: 'Back again',
  });
  await inboxRows(page).filter({ hasText: 'Back again' }).waitFor();

  // Export the mailbox, and import the file.
  await openSettings(page);
  await goToSettingsPage(page, 'Local data', 'Export mail');
  await button(page, 'New export').click();
  await button(page, 'Browse…').click();
  await button(page, 'Export').click();
  await page.getByText(/\d+ mails exported/).waitFor();
  const [file = ''] = await readdir(archives);
  await choose(join(archives, file));
  await importChosenFile(page);
  expect(await readFaults()).toEqual([]);

  // Tomorrow everything is where it was.
  await application.quit();
  const next = await desktop.start().page('index');
  const readFaultsOfNext = await watchForFaults(next);
  await tab(next, 'Settings').waitFor();
  await tab(next, 'Mail').click();
  await waitForMail(next);
  await inboxRows(next).filter({ hasText: 'Back again' }).waitFor();
  expect(await readFaultsOfNext()).toEqual([]);
}, 600_000);
