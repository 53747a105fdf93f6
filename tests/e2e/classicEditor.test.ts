import { colleagueEmail } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';
import { inboxRows, reloadPage, waitForMail } from './support/mainWindow.ts';

const clara = 'clara.whitfield@northmere.example';
const desktop = setUpTestDesktop();

/** The main window of a user who has switched the newer editor off. */
async function startWithClassicEditor() {
  const { page } = await desktop.startSignedIn();
  await page.evaluate(() => localStorage.setItem('desktop-editor-v2-enabled', 'false'));
  await reloadPage(page);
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
  await page.getByRole('button', { name: 'Show quoted text' }).click();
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

it('uploads a pasted screenshot, so that the mail leaves without its data', async () => {
  const page = await startWithClassicEditor();
  await page.getByRole('button', { name: 'New mail' }).first().click();
  const body = page.frameLocator('[title="Message body"]').locator('body');
  await body.click({ position: { x: 40, y: 20 } });
  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(120, 80);
    canvas.getContext('2d')?.fillRect(0, 0, 120, 80);
    const png = await canvas.convertToBlob();
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })]);
  });
  await body.press('Control+V');
  const uploaded = body.locator('img[src*="/attachment/downloadex"]');
  await uploaded.evaluate((image: HTMLImageElement) => image.decode());
  expect(await body.locator('img[src^="data:"]').count()).toBe(0);
});

it('formats a mail with its toolbar, and shows the same once the draft is opened again', async () => {
  const page = await startWithClassicEditor();
  await page.getByRole('button', { name: 'New mail' }).first().click();
  const body = page.frameLocator('[title="Message body"]').locator('body');
  const line = (text: string) => body.getByText(text, { exact: true });
  const selectWord = (text: string) => line(text).dblclick({ position: { x: 8, y: 8 } });
  const press = (name: string) =>
    page
      .getByRole('toolbar', { name: 'Formatting' })
      .getByRole('button', { name, exact: true })
      .click({ position: { x: 8, y: 14 } });

  await body.click({ position: { x: 40, y: 20 } });
  await page.keyboard.type('Soundings\nDepth\nCurrent\nWind\nChart\nRegards');
  await selectWord('Soundings');
  await press('Text colour');
  await line('Depth').click({ position: { x: 1, y: 8 } });
  await line('Wind').click({ position: { x: 20, y: 8 }, modifiers: ['Shift'] });
  await press('Bulleted list');
  await line('Current').click();
  await press('Increase indent');
  await selectWord('Chart');
  // In a window of this width, the toolbar's last group is folded.
  await press('Insert');
  await page.getByRole('button', { name: 'Link', exact: true }).click();
  await page.keyboard.type('https://northmere.example/chart\n');
  await selectWord('Soundings');
  await press('Copy formatting');
  await selectWord('Regards');

  const readHtml = () => body.evaluate((element) => element.innerHTML.replaceAll('\u200b', ''));
  const html = await readHtml();
  expect(html).toMatch(/color: ?[^>]*>Soundings.*color: ?[^>]*>Regards/s);
  expect(html).toMatch(/<ul[^>]*><li>Depth<ul[^>]*><li>Current<\/li><\/ul><\/li><li>Wind/);
  expect(html).toContain('<a href="https://northmere.example/chart" target="_blank">Chart</a>');

  await page.getByRole('button', { name: 'Save draft' }).click();
  await page.getByText(/^Draft saved/).waitFor();
  await reloadPage(page);
  await line('Regards').waitFor();
  expect(await readHtml()).toBe(html);
});
