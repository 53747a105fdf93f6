import { colleagueEmail } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';
import { inboxRows, waitForMail } from './support/mainWindow.ts';

const clara = 'clara.whitfield@northmere.example';
const desktop = setUpTestDesktop();

/** The main window of a user who has switched the newer editor off. */
async function startWithClassicEditor() {
  const { page } = await desktop.startSignedIn();
  await page.evaluate(() => {
    localStorage.setItem('desktop-editor-v2-enabled', 'false');
    localStorage.setItem('desktop-classic-editor', 'true');
  });
  await page.reload();
  await waitForMail(page);
  return page;
}

it('replies to a mail with code in it, and sends text and quote without any marks', async () => {
  desktop.service.control.receiveMail({
    email: clara,
    from: { email: colleagueEmail, name: 'Jonas' },
    subject: 'Depth chart',
    body: '<p onclick="window.top.hasRun = 1">As measured</p><img src="x:" onerror="window.top.hasRun = 1">',
  });
  const page = await startWithClassicEditor();
  await inboxRows(page).getByText('Depth chart', { exact: true }).click();
  const pane = page.getByRole('region', { name: 'Reading pane' });
  await pane.getByRole('button', { name: 'Reply', exact: true }).first().click();

  const body = page.frameLocator('[title="Message body"]').locator('body');
  await body.getByText('As measured').click();
  await page.keyboard.press('Control+Home');
  await page.keyboard.type('Deep enough.\nSee you on Friday.');
  await page.keyboard.press('Control+Z');
  expect(await body.textContent()).not.toContain('Deep enough.');
  await page.keyboard.press('Control+Y');
  await body.getByText('See you on Friday.').waitFor();

  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Mail sent').waitFor();
  const { body: sent } = await loadReceivedMail(desktop, colleagueEmail, 'Re: Depth chart');
  expect(sent).toMatch(/Deep enough\.<\/div><div[^>]*>See you on Friday\..*As measured/s);
  expect(sent).not.toMatch(/onerror|onclick|contenteditable|\u200b|zuv_|data-editing/);
  expect(await page.evaluate(() => 'hasRun' in window)).toBe(false);
});
