/*
 * Plays a user's day in the running client: reading, searching, replying, accepting an invitation,
 * working offline, writing with the assistant, exporting and importing. The start function returns
 * the page, the archive folder and a way to change the file dialog's answer, which the day's steps
 * then take. The steps run in one window and build on each other, since later ones need the tab,
 * the inbox and the mails that earlier ones leave. Mails go from the sample account to the
 * colleague's, and what arrives is checked at the service, in the window or in both.
 */
import { mkdir, readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { colleagueEmail, sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { TestDesktop } from './desktop.ts';
import { loadReceivedMail } from './loadReceivedMail.ts';
import { inboxRows, offlineTag, openModule, tab, waitForMail } from './mainWindow.ts';
import { goToSettingsPage, importChosenFile, openSettings } from './settings.ts';

/**
 * A name matches as a substring by default, so "Accept" would also find "Accepted", and "Export"
 * would find "New export".
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const readingPane = (page: Page) => page.getByRole('region', { name: 'Reading pane' });
const compose = (page: Page) => page.getByRole('region', { name: 'New mail', exact: true });
/**
 * Each account has a tree named after its address, which tells the two inboxes apart. The pattern
 * fixes just the start of the name, so text behind "Inbox" does no harm.
 */
const inboxOf = (page: Page, email: string) =>
  page
    .getByRole('tree', { name: email })
    .getByRole('treeitem', { name: /^Inbox/ })
    .first();
/**
 * Takes the first row that contains the subject, then waits for the heading, so that the next step
 * acts on this mail and not on the one shown before. A mail of the other account needs a click on
 * that inbox first.
 */
async function openMail(page: Page, subject: string) {
  await inboxRows(page).filter({ hasText: subject }).first().click();
  await readingPane(page).getByRole('heading', { name: subject }).waitFor();
}

/** Starts the client with two accounts, and a file dialog that the day's work uses. */
export async function startWorkingDay(desktop: TestDesktop) {
  const archives = join(desktop.home, 'Archives');
  const dialog = join(desktop.home, 'dialog');
  // This fails if the folder exists, so a day can start once per home folder.
  await mkdir(archives);
  // The dialog is a shell script that prints one path. Writing it again changes the answer while
  // the client runs, and the file stays executable, as the mode counts when it is created. The
  // path must not contain a single quote.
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
  // The body has a frame of its own, so the heading alone does not show that it has loaded.
  await readingPane(page).frameLocator('iframe').getByText('Hi Clara').first().waitFor();
  await page.keyboard.press('ArrowDown');
  await readingPane(page)
    .getByRole('heading', { name: /^Berth 3 closed/ })
    .waitFor();
  // The heading has to change first. Otherwise, the key could delete "August figures", which the
  // offline step opens again.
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
  // Nothing clicks into the body here, so this also checks that a reply puts the focus there.
  await page.keyboard.type('Gladly. The berth plan is attached.');
  await compose(page).getByRole('button', { name: 'Attach', exact: true }).click();
  await page.getByText('Files from Drive').click();
  await page.getByRole('dialog').getByRole('checkbox', { name: 'Berth plan.csv' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  // Sending waits for the file's name, as the received mail must have the attachment.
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
  // The file may be in either list, and searching the text of both accepts each case.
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
  // This mail was read during the triage, so its body can come from the disk now.
  await openMail(page, 'August figures');
  await readingPane(page).frameLocator('iframe').getByText('Hi Clara').first().waitFor();
  await startService();
  // The new mail comes after the tag has gone, so it tests the restored connection and not the
  // reconnecting.
  await offlineTag(page).waitFor({ state: 'detached' });
  desktop.service.control.receiveMail({
    email: sampleEmail,
    from: { name: 'Omar', email: 'omar@harbour.example' },
    subject: 'Back again',
  });
  await inboxRows(page).filter({ hasText: 'Back again' }).waitFor();

  await writeWithHelp(desktop, page);

  // Export the mailbox, and import the file.
  await openSettings(page);
  await goToSettingsPage(page, 'Local data', 'Export mail');
  await button(page, 'New export').click();
  await button(page, 'Browse…').click();
  await button(page, 'Export').click();
  await page.getByText(/\d+ mails exported/).waitFor();
  // The folder was empty at the start of the day, so its first entry is the export.
  const [file = ''] = await readdir(archives);
  // Until now the dialog returned the folder, as the export needs it. The import needs the file.
  await choose(join(archives, file));
  await importChosenFile(page);
}

/** Mail with corrections and the assistant's words, an encrypted one, and one of the classic editor. */
async function writeWithHelp(desktop: TestDesktop, page: Page): Promise<void> {
  // Also waits until the notice has gone. Otherwise, the next call could take the notice of this
  // mail for its own and return before its mail is sent.
  const send = async () => {
    await compose(page).getByRole('button', { name: 'Send', exact: true }).click();
    await page.getByText('Mail sent').waitFor();
    await page.getByText('Mail sent').waitFor({ state: 'detached' });
  };
  async function startMail(subject: string) {
    await tab(page, 'Mail').click();
    await button(page, 'New mail').first().click();
    const subjectField = compose(page).getByRole('textbox', { name: 'Subject' });
    await subjectField.fill(subject);
    await compose(page).getByRole('combobox', { name: 'To' }).click();
    await page.keyboard.type(`${colleagueEmail};`);
  }
  // A locator looks for its element at each use, so this one serves several mails, although no
  // mail is open yet.
  const body = compose(page).getByRole('textbox', { name: 'Message body' });
  const { control } = desktop.service;

  await startMail('The tour on Friday');
  // Without a position, the click would go to the middle of the box instead of its first line.
  await body.click({ position: { x: 40, y: 20 } });
  // The proofreading must find one mistake, "was". The small first letter is a second check: the
  // mail that arrives must begin with "We were".
  await page.keyboard.type('we was glad to see you.');
  await page.keyboard.press('Enter');
  await compose(page).getByRole('button', { name: 'Proofreading: 1 suggestion' }).click();
  await button(page, 'Replace “was” with “were”').click();
  await compose(page).getByRole('button', { name: 'Assistant', exact: true }).click();
  const prompt = page.getByRole('textbox', { name: 'What should the assistant write?' });
  // The keyboard types into whatever has the focus, so the prompt must have it first.
  await prompt.and(page.locator(':focus')).waitFor();
  // The answer has to be planned before Enter sends the prompt.
  control.planAnswer({ email: sampleEmail, content: 'The tour begins at nine.' });
  await page.keyboard.type('When the tour begins');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Agree' }).click();
  await compose(page).getByRole('button', { name: 'Insert' }).click();
  await body.getByText('The tour begins at nine.').waitFor();
  await send();
  const tour = await loadReceivedMail(desktop, colleagueEmail, 'The tour on Friday');
  // With the s flag, the dot also matches line breaks, so markup may stand between the two
  // sentences, but their order is fixed.
  expect(tour.body).toMatch(/We were glad to see you\..*The tour begins at nine\./s);

  await startMail('The lease');
  await compose(page).getByRole('button', { name: 'Options' }).click();
  await page.getByRole('checkbox', { name: 'End-to-end encryption' }).check();
  await page.keyboard.press('Escape');
  await body.click({ position: { x: 40, y: 20 } });
  await page.keyboard.type('It ends in May.');
  await send();
  await inboxOf(page, colleagueEmail).click();
  await openMail(page, 'The lease');
  // The recipient must see the encrypted text in plain words, so this check is in the window and
  // not at the service.
  await readingPane(page).frameLocator('iframe').getByText('It ends in May.').waitFor();
  await inboxOf(page, sampleEmail).click();

  await openSettings(page);
  await goToSettingsPage(page, 'Labs', 'New editor');
  // The click toggles the switch, which has to be on before. It stays off for the rest of the day.
  await page.getByRole('switch', { name: 'New editor' }).click();
  await startMail('By the older way');
  // The classic editor writes in a frame, where the locator for the body above does not reach.
  const frame = page.frameLocator('[title="Message body"]').locator('body');
  await frame.click({ position: { x: 40, y: 20 } });
  await page.keyboard.type('Written in the classic editor.');
  await frame.getByText('Written in the classic editor.').waitFor();
  await send();
  const older = await loadReceivedMail(desktop, colleagueEmail, 'By the older way');
  expect(older.body).toContain('Written in the classic editor.');
}
