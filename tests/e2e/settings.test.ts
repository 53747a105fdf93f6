/*
 * Walks through the settings and checks that changes take effect elsewhere: a signature in a new
 * mail, a time zone in the inbox, a rule on arriving mail. Where the page can’t show the effect,
 * the tests look at the disk: countCachedBodies reads the mail database, and findFilesWith
 * searches the data folder for a text. Both look afresh at each call, which is why the first can
 * be polled while the application is still working.
 */
import { spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import Database from 'better-sqlite3';
import { sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { drawBars } from '../../dev-service/sample/drawPicture.ts';
import { setUpTestDesktop } from './support/desktop.ts';
import { inboxRows, tab, waitForMail } from './support/mainWindow.ts';
import {
  goToSettingsPage,
  openSettings,
  settingsEntries,
  settingsGroups,
} from './support/settings.ts';

const desktop = setUpTestDesktop();

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const poll = <Value>(read: () => Value) => expect.poll(read);

/**
 * The button is disabled once there is nothing left to save, so waiting for that state means that
 * the change has gone through before the test goes on.
 */
async function save(page: Page) {
  await button(page, 'Save').click();
  await button(page, 'Save').and(page.locator(':disabled')).waitFor();
}

it('opens a working page for every entry of the menu', async () => {
  const { page } = await desktop.startSignedIn();
  const errors: Error[] = [];
  // Listening starts before the first page opens, so an uncaught error on any of the visited pages
  // is collected and reported at the end.
  page.on('pageerror', (error) => errors.push(error));
  await waitForMail(page);
  await openSettings(page);

  const content = page.locator('[data-settings-page]');
  const visited: string[] = [];
  for (const group of await settingsGroups(page).all()) {
    await group.click();
    // The entries are read anew for each group, after the click that opens it, because all()
    // returns what is there at that moment and doesn’t wait.
    for (const entry of await settingsEntries(page).all()) {
      const name = await entry.innerText();
      await entry.click();
      await content.getByRole('heading', { level: 2 }).waitFor();
      // Loading has to be over before the next two checks, which look once and don’t repeat. They
      // carry the entry’s name as their message, so a failure tells which page it was.
      await poll(() => content.locator('[role="status"], [aria-busy="true"]').count()).toBe(0);
      expect(await content.getByRole('alert').allInnerTexts(), name).toEqual([]);
      expect(await content.locator('button, input, td').count(), name).toBeGreaterThan(0);
      visited.push(name);
    }
  }
  // With an empty menu the loops would run through without checking anything. These names make
  // sure that pages were really visited.
  expect(visited).toEqual(
    expect.arrayContaining(['Security', 'Offline mail', 'Signatures', 'Integrated apps']),
  );
  expect(errors).toEqual([]);
});

it('puts a new signature into the next mail, its picture keeping its URL through the source view', async () => {
  const { page } = await desktop.startSignedIn();
  await waitForMail(page);
  await openSettings(page);
  await goToSettingsPage(page, 'Mail', 'Signatures');
  await button(page, 'Create a signature').click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('textbox', { name: 'Name' }).fill('With logo');
  await dialog.getByRole('textbox', { name: 'Signature' }).click();
  await page.keyboard.type('Fair winds');
  const logo = { name: 'logo.png', mimeType: 'image/png', buffer: drawBars([0.4, 0.9]) };
  await dialog.locator('input[type="file"][multiple]').setInputFiles(logo);
  // The picture first has to get its URL on the service. Switching to the source before that would
  // leave no such URL to keep.
  await dialog.locator('img[src*="/attachment/"]').waitFor();

  await button(page, 'HTML source').click();
  // The source view writes the picture as a data URL. In the new mail below it has to be an
  // “/attachment/” URL again, so saving must lead back from one to the other.
  await poll(() => dialog.locator('textarea').inputValue()).toContain('src="data:image/png');
  await dialog.getByRole('checkbox', { name: 'Use for new mail' }).click();
  await button(page, 'Save').click();
  await dialog.waitFor({ state: 'detached' });

  await tab(page, 'Mail').click();
  await button(page, 'New mail').first().click();
  const body = page.getByRole('textbox', { name: 'Message body' });
  await body.getByText('Fair winds').waitFor();
  const picture = body.locator('img[src*="/attachment/"]');
  // The URL alone doesn’t show that the picture exists: a width above 0 means that it was loaded.
  await poll(() =>
    picture.evaluate((image: HTMLImageElement) => image.naturalWidth),
  ).toBeGreaterThan(0);
});

/**
 * Counts the mails whose body is stored on this computer, by reading the database beside the
 * running application. It is opened for reading only and closed again on each call, so polling
 * sees the current state and leaves no handle behind.
 */
function countCachedBodies(): number {
  const files = readdirSync(desktop.dataRoot, { recursive: true, encoding: 'utf8' });
  const file = files.find((name) => name.endsWith('/mail.db')) ?? '';
  const database = new Database(join(desktop.dataRoot, file), { readonly: true });
  // A mail may have an HTML body, a plain one or both. coalesce takes the first that isn’t NULL,
  // so a mail counts once in each of these cases.
  const sql = 'SELECT count(*) FROM StorageMail WHERE coalesce(bodyHTML, bodyPlain) IS NOT NULL';
  const count = Number(database.prepare(sql).pluck().get());
  database.close();
  return count;
}

it('empties and fills the offline cache with its switch, and shows mail in the chosen time zone', async () => {
  // The mail is dated to a full hour in UTC, for instance 14:00 when it is 14:37. Kathmandu is
  // 5:45 ahead and shows that as 19:45, so the minutes tell whether the zone was applied.
  const date = new Date().setUTCMinutes(0, 0, 0);
  const from = { email: 'omar@harbour.example' };
  await desktop.service.control.receiveMail({
    email: sampleEmail,
    from,
    subject: 'Tide tables',
    date,
  });
  const { page } = await desktop.startSignedIn();
  await waitForMail(page);
  await poll(countCachedBodies).toBeGreaterThan(10);

  await openSettings(page);
  await goToSettingsPage(page, 'Local data', 'Offline mail');
  const offlineSwitch = page.getByRole('switch', { name: 'Keep mail for offline use' });
  await offlineSwitch.click();
  await save(page);
  // The bounds leave room for single mails that are kept or still on their way: below 5 counts as
  // emptied, above 10 as filled.
  await poll(countCachedBodies).toBeLessThan(5);
  await offlineSwitch.click();
  await save(page);
  await poll(countCachedBodies).toBeGreaterThan(10);

  await goToSettingsPage(page, 'General', 'Time zone');
  await page.getByRole('combobox', { name: 'Time zone' }).fill('Kathmandu');
  await page.keyboard.press('Enter');
  await save(page);
  await tab(page, 'Mail').click();
  // That zone is three quarters of an hour off the full hour.
  await inboxRows(page).filter({ hasText: 'Tide tables' }).getByText(/:45\b/).waitFor();
});

/**
 * Returns the names of the files below the data folder that contain the text. -F takes it
 * literally, which the square brackets in a log line need, -- lets it start with a dash, and -D
 * skip passes over sockets and pipes, where reading could block. Without a match the output is
 * empty, and filter(Boolean) turns that into an empty list.
 */
function findFilesWith(text: string): string[] {
  const { stdout } = spawnSync('grep', ['-rlF', '-D', 'skip', '--', text, desktop.dataRoot], {
    encoding: 'utf8',
  });
  return stdout
    .split('\n')
    .filter(Boolean)
    .map((path) => basename(path));
}

it('adds an app password after the service’s verification page has reported back', async () => {
  const { page } = await desktop.startSignedIn();
  await waitForMail(page);
  await openSettings(page);
  await goToSettingsPage(page, 'Account and security', 'Security');
  await button(page, 'Add app password').click();
  const password = page.frameLocator('iframe[title="Verify your identity"]').getByLabel('Password');
  await password.fill('Harbour-light-7');
  await password.press('Enter');

  const dialog = page.getByRole('dialog', { name: 'New app password' });
  await dialog.getByRole('textbox', { name: 'Description' }).fill('Tablet');
  // One failure is set for the first attempt. The dialog has to stay open with its password, and
  // the second OK has to succeed.
  await desktop.service.control.failNext({
    request: 'SettingsV2AddClientPassword',
    failure: { status: 500 },
  });
  await button(page, 'OK').click();
  await page.getByText(/error code/).waitFor();
  // The password is read while the dialog still shows it, since it is needed for the search of the
  // disk.
  const appPassword = await dialog.getByLabel('Password', { exact: true }).inputValue();
  await button(page, 'OK').click();
  await page.getByRole('rowheader', { name: 'Tablet' }).waitFor();

  // The failed request has to be in the log, which also shows that the search reaches the log
  // file. Neither password may stand in it or in any other file of the data folder.
  expect(findFilesWith('[SettingsV2AddClientPassword] failed')).toEqual(['main.log']);
  for (const secret of [appPassword, 'Harbour-light-7']) expect(findFilesWith(secret)).toEqual([]);
});

it('files the next arriving mail by a rule that was made from the mail tab', async () => {
  const { page } = await desktop.startSignedIn();
  await waitForMail(page);
  const from = { name: 'Omar', email: 'omar@harbour.example' };
  const receive = (subject: string) =>
    desktop.service.control.receiveMail({ email: sampleEmail, from, subject });

  // The editor opens over another dialog here, and its name field still has the focus.
  await page.getByRole('treeitem', { name: 'Important' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Important mail rules' }).click();
  await button(page, 'Add a rule').waitFor();
  // A dialog that is still fading could get in the way of the next click, so the animation has to
  // end first.
  await page.locator('[role="dialog"][class*="fade"]').waitFor({ state: 'detached' });
  await button(page, 'Add a rule').click();
  // A locator looks for its element at each use, so this one also serves for the second editor
  // further down.
  const name = page.getByRole('textbox', { name: 'Rule name' });
  await expect.poll(() => name.evaluate((field) => field === document.activeElement)).toBe(true);
  // The first Escape closes the editor and the second the dialog below it. The wait between them
  // keeps both from going to the editor.
  await page.keyboard.press('Escape');
  await name.waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');

  // This mail comes before the rule exists, so it stays in the inbox, where its menu leads to the
  // rules.
  await receive('Berth plan');
  await inboxRows(page).filter({ hasText: 'Berth plan' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Manage rules' }).click();
  await button(page, 'New rule').click();
  await name.fill('Berths');
  await page.getByRole('combobox', { name: 'What to test' }).click();
  await page.getByRole('option', { name: 'Sender', exact: true }).click();
  await page.getByRole('combobox', { name: 'Sender', exact: true }).fill(from.email);
  await page.keyboard.press('Enter');
  await page.getByRole('combobox', { name: 'Type of action' }).click();
  await page.getByRole('option', { name: 'Move to folder' }).click();
  await page.getByRole('combobox', { name: 'Folder' }).click();
  // “Deleted” is also a folder in the tree of the mail tab, so the last match is taken, the one in
  // the list that was just opened.
  await page.getByText('Deleted', { exact: true }).last().click();
  await button(page, 'Save').click();
  await name.waitFor({ state: 'detached' });

  // The sender is the same as before, but now the rule is saved, so this mail has to appear in the
  // Deleted folder.
  await receive('Berth plan for Friday');
  await page.getByRole('tab', { name: /^Mail/ }).first().click();
  await page.getByRole('treeitem', { name: /^Deleted/ }).click();
  await page.getByRole('region', { name: 'Deleted' }).getByText('Berth plan for Friday').waitFor();
});
