/*
 * Drives the desktop application's main window with Playwright and checks what a user would see
 * there: accounts, tabs, a crash, attachments and pop-up windows. The tests share one `desktop`,
 * which starts the application, stops or steers the service and names the home directory. Each
 * waits for signed-in content before it goes on. As the window changes asynchronously, its state
 * is mostly read through `poll` or a locator's `waitFor`, and plain `expect` serves for values
 * that are settled by then.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { colleagueEmail, sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { drawBars } from '../../dev-service/sample/drawPicture.ts';
import { setUpTestDesktop } from './support/desktop.ts';
import {
  accountButton,
  inboxRows,
  offlineTag,
  openModule,
  reloadPage,
  retryOnceBack,
  tab,
  waitForMail,
} from './support/mainWindow.ts';
import { waitForStoredTabs } from './support/storedTabs.ts';

const desktop = setUpTestDesktop();

/**
 * Takes a function and not a value, as the read has to be repeated until the matcher passes or the
 * time runs out.
 */
const poll = <T>(read: () => T) => expect.poll(read);
const getTabNames = (page: Page) => page.getByRole('tab').allInnerTexts();
const getFocusedTab = (page: Page) => page.getByRole('tab', { selected: true }).innerText();
/**
 * The page keeps its route in the hash, and `slice(1)` drops the `#`: `#/mail/inbox/all` is read
 * as `/mail/inbox/all`.
 */
const getTabUrl = (page: Page) => page.evaluate(() => location.hash.slice(1));

it('works with one account while the other is offline, and Retry brings that one back', async () => {
  const { control } = desktop.service;
  const accounts = [sampleEmail, colleagueEmail];
  // Without offline mode, the account can't start unless its service responds.
  control.setPolicy({
    email: colleagueEmail,
    graySwitches: { gray_enable_desktop_offline: 'false' },
  });
  // Both accounts have to sign in while the service is still up, as the second start finds it
  // stopped.
  const first = await desktop.startSignedIn({ accounts });
  await waitForMail(first.page);
  await first.application.quit();

  const startService = await desktop.stopService();
  const page = await desktop.start().page('index');
  await inboxRows(page).first().waitFor();
  await accountButton(page).click();
  const colleague = page.getByRole('listitem', { name: colleagueEmail });
  await colleague.getByText('Offline').waitFor();
  // Closes the account list again, so that the click after the retry opens it anew.
  await accountButton(page).click();

  await offlineTag(page).click();
  const tips = page.getByRole('tooltip').getByRole('group', { name: colleagueEmail });
  await retryOnceBack(tips.getByRole('button'), startService);
  await accountButton(page).click();
  // The entry must be there before the next check: `detached` also holds while the list isn't
  // shown at all, so the check could pass too early.
  await colleague.waitFor();
  await colleague.getByText('Offline').waitFor({ state: 'detached' });

  await colleague.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Set as primary' }).click();
  await accountButton(page, 'Jonas Adeyemi').waitFor();
  await poll(() => page.title()).toContain(colleagueEmail);
});

it('opens, pins and closes tabs, goes Back, and restores them after a restart', async () => {
  const { application, page } = await desktop.startSignedIn();
  await waitForMail(page);
  await poll(() => getTabNames(page)).toEqual(['Mail', 'Calendar', 'People']);
  await poll(() => getTabUrl(page)).toBe('/mail/inbox/all');

  await page.getByRole('button', { name: 'Apps' }).click();
  // Unpinning doesn't close the open tab: People is still clicked below, and only the Delete key
  // removes it.
  await page.getByRole('button', { name: 'Unpin “People”' }).click();
  await page.getByRole('menuitem', { name: 'Drive' }).click();
  await poll(() => getTabUrl(page)).toBe('/drive?driveType=NetDisk');
  await tab(page, 'People').click();
  await tab(page, 'People').press('Delete');
  await tab(page, 'Calendar').click();
  // The tabs were visited in the order Mail, Drive, People, Calendar. People has been closed
  // since, so Back from Calendar must skip it and land on Drive.
  await page.goBack();
  await poll(() => getFocusedTab(page)).toBe('Drive');

  await reloadPage(page);
  await poll(() => getTabNames(page)).toEqual(['Mail', 'Calendar', 'Drive']);
  // Quitting has to wait for this, since the next start can restore only what has been stored.
  await waitForStoredTabs(desktop, page);
  await application.quit();

  const later = await desktop.start().page('index');
  await poll(() => getTabNames(later)).toEqual(['Mail', 'Calendar', 'Drive']);
  await poll(() => getFocusedTab(later)).toBe('Drive');
  await poll(() => getTabUrl(later)).toBe('/drive?driveType=NetDisk');

  // The first tab is where Back ends: it must not lead to the pages before the sign-in.
  expect(await later.evaluate(() => history.length)).toBe(1);
});

it('starts in spite of damaged or outdated stored tabs and a damaged URL', async () => {
  const { page } = await desktop.startSignedIn();
  await tab(page, 'People').waitFor();
  await waitForMail(page);
  await page.evaluate((key) => {
    // `pathname` is `unknown` so that a value of the wrong type, such as the number 7, can be
    // stored too.
    const entry = (moduleType: string, pathname: unknown, search = '') => ({
      moduleType,
      location: { pathname, search, hash: '' },
    });
    const tabInfos = [
      ...[entry('mail', 7), entry('compose', '@gone@x.example'), entry('drive', '')],
      entry('compose', key.replace(/.*:/, '@'), '?localDraftId=saved-since'),
    ];
    // The page stores its own tabs before it goes.
    window.addEventListener('pagehide', () => {
      localStorage.setItem(key, JSON.stringify({ version: 1, tabInfos: [null, ...tabInfos] }));
      // This JSON breaks off after the colon and can't be parsed. Calendar and People are expected
      // among the tabs all the same.
      localStorage.setItem('webmail-pinned-tabs', '{"calendar":');
    });
    // Neither `%E0%A4%A` nor a lone `%` is complete percent-encoding, so `decodeURIComponent`
    // throws on both. `replaceState` fires no `hashchange`, which leaves the damaged address to
    // the reloaded page.
    history.replaceState('damaged', '', '#/%E0%A4%A/%');
    location.reload();
  }, `webmail-tabs:${sampleEmail}`);

  // Reading the tabs can reject while the page reloads. The empty list stands for that moment and
  // matches nothing, so polling goes on.
  await poll(() => getTabNames(page).catch(() => [])).toEqual([
    'Mail',
    'Drive',
    'Calendar',
    'People',
  ]);
  await waitForMail(page);
  await poll(() => getTabUrl(page)).toBe('/mail/inbox/all');
});

it('confines a crash to its tab, and Retry recovers it', async () => {
  const { page } = await desktop.startSignedIn();
  await waitForMail(page);
  // A handle stays bound to this one DOM node, where a locator would look the row up again. The
  // last check therefore fails if the crash or the retry has rebuilt the mail list.
  const firstRow = await inboxRows(page).first().elementHandle();
  // Makes the next view fail as it renders its first section.
  await page.evaluate(() => {
    // The proxy becomes the document's own property and hides the inherited method. Other elements
    // are still created, as their calls pass through with the original `this`.
    document.createElement = new Proxy(document.createElement, {
      apply(create, self, args) {
        if (args[0] === 'section') throw new Error('Out of sections');
        return Reflect.apply(create, self, args);
      },
    });
  });
  await openModule(page, 'Drive');
  const failure = page.getByRole('alert').filter({ hasText: 'Out of sections' });
  await failure.waitFor();

  // Deleting the own property uncovers the inherited method. This must precede the click, or the
  // view would fail again.
  await page.evaluate(() => Reflect.deleteProperty(document, 'createElement'));
  await failure.getByRole('button').click();
  await page.getByRole('region', { name: 'Drive' }).waitFor();
  await tab(page, 'Mail').click();
  expect(await firstRow?.isVisible()).toBe(true);
});

it("saves an attachment with the service's bytes, and shows a mail's source in one window", async () => {
  const savedFile = join(desktop.home, 'saved.png');
  const saveDialog = join(desktop.home, 'save');
  // The script answers the save dialog by printing the path, so no real dialog has to be operated.
  // It needs the executable mode to be run as a program.
  await writeFile(saveDialog, `#!/bin/sh\necho '${savedFile}'`, { mode: 0o755 });
  const { page } = await desktop.startSignedIn({
    environment: { HOST_DIALOG_PROGRAM: saveDialog },
  });
  await inboxRows(page).getByText('August figures', { exact: true }).click();
  // The step to `..` reaches the button's parent, within which the Download button is looked up.
  const card = page
    .getByRole('group', { name: 'Attachments' })
    .getByRole('button', { name: /Hours per ship/ })
    .locator('..');
  await card.hover();
  await card.getByRole('button', { name: 'Download', exact: true }).click();
  await page.getByText(/saved\.png/).waitFor();
  // The picture that the sample mail carries.
  expect(await readFile(savedFile)).toEqual(drawBars([0.9, 0.82, 0.7]));

  async function viewSource() {
    await page.getByRole('article').getByRole('button', { name: 'More' }).first().click();
    await page.getByRole('menuitem', { name: 'Message source' }).click();
  }
  // Counts only pages at the service's own address, which leaves out the application's window and
  // the print page. The 1 expected at the end is the first source window.
  const getServicePages = () =>
    page
      .context()
      .pages()
      .filter((other) => other.url().startsWith(desktop.service.url));
  // The wait starts before the click, or a window that opens quickly could be missed.
  const opening = page.context().waitForEvent('page');
  await viewSource();
  const source = await opening;
  await source.getByText('Subject: August figures').waitFor();

  // Windows open in the order of their requests, so a second source would precede the print page.
  await page.context().addInitScript(() => {
    window.print = () => document.documentElement.setAttribute('data-printed', '');
  });
  await viewSource();
  await page.getByRole('article').getByRole('button', { name: 'More' }).first().click();
  const next = page.context().waitForEvent('page');
  await page.getByRole('menuitem', { name: 'Print' }).click();
  await (await next).locator('html[data-printed]').waitFor();
  expect(getServicePages().length).toBe(1);
});

it('drags a compose tab out into a pop-up window that keeps the text', async () => {
  const { page } = await desktop.startSignedIn();
  await waitForMail(page);
  await page.getByRole('button', { name: 'New mail' }).first().click();
  // The subject names both the tab and the pop-up, and both are found by it below.
  await page.getByRole('textbox', { name: 'Subject' }).fill('Berth 12');
  await page.getByRole('textbox', { name: 'Message body' }).click({ position: { x: 40, y: 20 } });
  await page.keyboard.type('Two cranes, please.');

  // `mouse.down` presses wherever the pointer is, so the pointer must be on the tab first.
  await tab(page, 'Berth 12').hover();
  await page.mouse.down();
  // Four steps send several move events, as a real drag does, and not a single jump.
  await page.mouse.move(400, 400, { steps: 4 });
  await page.mouse.up();

  const popup = page.getByRole('dialog', { name: 'Berth 12' });
  await popup.getByText('Two cranes, please.').waitFor();
  await poll(() => getTabNames(page)).not.toContain('Berth 12');
});
