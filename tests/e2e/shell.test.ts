import { colleagueEmail, sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import {
  accountButton,
  inboxRows,
  offlineTag,
  openModule,
  tab,
  waitForMail,
} from './support/mainWindow.ts';

const desktop = setUpTestDesktop();

const poll = <T>(read: () => T) => expect.poll(read, { timeout: 20_000 });
const getTabNames = (page: Page) => page.getByRole('tab').allInnerTexts();
const getFocusedTab = (page: Page) => page.getByRole('tab', { selected: true }).innerText();
const getTabUrl = (page: Page) => page.evaluate(() => location.hash.slice(1));

it('works with one account while the other is offline, and Retry brings that one back', async () => {
  const { control } = desktop.service;
  const accounts = [sampleEmail, colleagueEmail];
  // Without offline mode, the account can't start unless its service responds.
  control.setPolicy({
    email: colleagueEmail,
    graySwitches: { gray_enable_desktop_offline: 'false' },
  });
  const first = await desktop.startSignedIn({ accounts });
  await waitForMail(first.page);
  await first.application.quit();

  const startService = await desktop.stopService();
  const page = await desktop.start().page('index');
  await inboxRows(page).first().waitFor();
  await accountButton(page).click();
  const colleague = page.getByRole('listitem', { name: colleagueEmail });
  await colleague.getByText('Offline').waitFor();
  await accountButton(page).click();

  await offlineTag(page).click();
  await startService();
  await page.getByRole('group', { name: colleagueEmail }).getByRole('button').click();
  await accountButton(page).click();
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
  expect(await getTabUrl(page)).toBe('/mail/inbox/all');

  await page.getByRole('button', { name: 'Apps' }).click();
  await page.getByRole('button', { name: 'Unpin People' }).click();
  await page.getByRole('menuitem', { name: 'Drive' }).click();
  expect(await getTabUrl(page)).toBe('/drive?driveType=NetDisk');
  await tab(page, 'People').click();
  await page.keyboard.press('Delete');
  await tab(page, 'Calendar').click();
  await page.goBack();
  await poll(() => getFocusedTab(page)).toBe('Drive');

  await page.reload();
  await poll(() => getTabNames(page)).toEqual(['Mail', 'Calendar', 'Drive']);
  await application.quit();

  const later = await desktop.start().page('index');
  await poll(() => getTabNames(later)).toEqual(['Mail', 'Calendar', 'Drive']);
  expect(await getFocusedTab(later)).toBe('Drive');
  expect(await getTabUrl(later)).toBe('/drive?driveType=NetDisk');

  // The first tab is where Back ends: it must not lead to the pages before the sign-in.
  expect(await later.evaluate(() => history.length)).toBe(1);
});

it('starts in spite of damaged stored tabs and a damaged URL', async () => {
  const { page } = await desktop.startSignedIn();
  await tab(page, 'People').waitFor();
  await waitForMail(page);
  await page.evaluate((key) => {
    const entry = (moduleType: string, pathname: unknown) => ({
      moduleType,
      location: { pathname, search: '', hash: '' },
    });
    const tabInfos = [entry('mail', 7), entry('compose', '@gone@x.example'), entry('drive', '')];
    localStorage.setItem(key, JSON.stringify({ version: 1, tabInfos: [null, ...tabInfos] }));
    localStorage.setItem('webmail-pinned-tabs', '{"calendar":');
    history.replaceState('damaged', '', '#/%E0%A4%A/%');
    location.reload();
  }, `webmail-tabs:${sampleEmail}`);

  await poll(() => getTabNames(page).catch(() => [])).toEqual([
    'Mail',
    'Drive',
    'Calendar',
    'People',
  ]);
  await waitForMail(page);
  expect(await getTabUrl(page)).toBe('/mail/inbox/all');
});

it('confines a crash to its tab, and Retry recovers it', async () => {
  const { page } = await desktop.startSignedIn();
  await waitForMail(page);
  const firstRow = await inboxRows(page).first().elementHandle();
  // Makes the next view fail as it renders its first section.
  await page.evaluate(() => {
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

  await page.evaluate(() => Reflect.deleteProperty(document, 'createElement'));
  await failure.getByRole('button').click();
  await page.getByRole('region', { name: 'Drive' }).waitFor();
  await tab(page, 'Mail').click();
  expect(await firstRow?.isVisible()).toBe(true);
});
