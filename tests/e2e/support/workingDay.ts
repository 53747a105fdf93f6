import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { colleagueEmail, sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { TestDesktop } from './desktop.ts';
import { loadReceivedMail } from './loadReceivedMail.ts';
import { inboxRows, offlineTag, openModule, tab, waitForMail } from './mainWindow.ts';
import { goToSettingsPage, importChosenFile, openSettings } from './settings.ts';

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

/** Starts the client with two accounts, and a file dialog that the day's work uses. */
export async function startWorkingDay(desktop: TestDesktop) {
  const archives = join(desktop.home, 'Archives');
  const dialog = join(desktop.home, 'dialog');
  await mkdir(archives);
  const choose = (path: string) => writeFile(dialog, `#!/bin/sh\necho '${path}'`, { mode: 0o755 });
  await choose(archives);
  const environment = { HOST_DIALOG_PROGRAM: dialog };
  const accounts = [sampleEmail, colleagueEmail];
  const { application, page } = await desktop.startSignedIn({ accounts, environment });
  await waitForMail(page);
  return { application, page, archives, choose };
}

/** Everything that a user does on a usual day. */
export async function workThroughDay(
  desktop: TestDesktop,
  { page, archives, choose }: Awaited<ReturnType<typeof startWorkingDay>>,
): Promise<void> {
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
}
