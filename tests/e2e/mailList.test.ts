import { sampleEmail } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { inboxRows } from './support/mainWindow.ts';
import { waitForStoredTabs } from './support/storedTabs.ts';

const desktop = setUpTestDesktop();

it('works through the inbox, and returns to the same view after a restart', async () => {
  const { application, page } = await desktop.startSignedIn();
  const rows = inboxRows(page);
  await rows.first().waitFor();
  const from = { name: 'Harbour pilot', email: 'pilot@harbour.example' };
  ['Third', 'Second', 'First'].forEach((subject, index) => {
    const date = Date.now() + index * 1000;
    desktop.service.control.receiveMail({
      email: sampleEmail,
      from,
      subject: `${subject} notice`,
      date,
    });
  });

  await rows.getByText('First notice').click();
  await rows.getByText('Second notice').click({ modifiers: ['Control'] });
  await page.getByText('2 selected').waitFor();
  await page.keyboard.press('Delete');
  const openRow = rows.and(page.locator('[aria-current="true"]'));
  await openRow.getByText('Third notice').waitFor();
  await rows.getByText('First notice').waitFor({ state: 'detached' });

  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Mark as important' }).click();
  await openRow.getByRole('img', { name: 'Important' }).waitFor();

  await page.getByRole('button', { name: 'Sort', exact: true }).click();
  await page.getByRole('menuitemradio', { name: 'Sort by date' }).click();
  await page.getByRole('button', { name: /^Today/ }).waitFor();
  const openId = await openRow.getAttribute('data-mail-id');
  await waitForStoredTabs(desktop, page);
  await application.quit();

  const restarted = await desktop.start().page('index');
  await restarted.getByRole('button', { name: /^Today/ }).waitFor();
  const reopened = inboxRows(restarted).and(restarted.locator('[aria-current="true"]'));
  expect(await reopened.getAttribute('data-mail-id')).toBe(openId);
});

it('files a mail in a new folder, which is open again after a restart', async () => {
  const { application, page } = await desktop.startSignedIn();
  const item = (name: string, on = page) => on.getByRole('treeitem', { name, exact: true });
  const row = (name: string) => item(name).locator('> div').first();
  await inboxRows(page).first().waitFor();
  const from = { name: 'Harbour pilot', email: 'pilot@harbour.example' };
  desktop.service.control.receiveMail({ email: sampleEmail, from, subject: 'Tide table' });

  await row('Projects').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'New subfolder' }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Pilotage');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await inboxRows(page).filter({ hasText: 'Tide table' }).dragTo(row('Pilotage'));
  await item('Pilotage').and(page.locator('[aria-description^="1 unread"]')).waitFor();

  await row('Pilotage').click();
  await page.getByRole('region', { name: 'Pilotage' }).getByText('Tide table').waitFor();
  await page.waitForURL(/folder-/);
  await waitForStoredTabs(desktop, page);
  await application.quit();

  const restarted = await desktop.start().page('index');
  await item('Pilotage', restarted).and(restarted.locator('[aria-selected="true"]')).waitFor();
  await restarted.getByRole('region', { name: 'Pilotage' }).getByText('Tide table').waitFor();
});
