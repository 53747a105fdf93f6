/*
 * Drives the compose form through one mail from the first key to the colleague’s mailbox. Two
 * faulty sentences are typed, one suggestion is accepted and one ignored, and the mail is sent.
 * The text is then checked in the mail that loadReceivedMail brings back, so the corrections have
 * to survive the sending and not just show in the editor.
 */
import { colleagueEmail } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';

const desktop = setUpTestDesktop();

it('corrects a mail while it is written, and sends it with the accepted corrections', async () => {
  const { page } = await desktop.startSignedIn();
  const subject = 'Berth 12 on Friday';
  await page.getByRole('button', { name: 'New mail' }).first().click();
  const compose = page.getByRole('region', { name: 'New mail', exact: true });
  const body = compose.getByRole('textbox', { name: 'Message body' });
  await body.waitFor();
  await page.keyboard.type(`${colleagueEmail};`);
  await compose.getByRole('textbox', { name: 'Subject' }).fill(subject);
  const proofreading = compose.getByRole('button', { name: /^Proofreading: / });
  await proofreading.waitFor();
  await body.click({ position: { x: 40, y: 20 } });
  // “we” and “i” are lower case here and capitals in the expected text, though no suggestion for
  // them is clicked. The panel’s two suggestions are those for “was” and “don’t”.
  await page.keyboard.type('we was late, and i know it. She don’t mind.');
  await page.keyboard.press('Enter');

  await compose.getByRole('button', { name: 'Proofreading: 2 suggestions' }).click();
  const panel = compose.getByRole('complementary', { name: 'Proofreading' });
  await panel.getByRole('button', { name: 'Replace “was” with “were”' }).click();
  await panel.getByRole('button', { name: 'Ignore the suggestion for “don’t”' }).click();
  await panel.getByText('Nothing to correct here.').waitFor();
  await compose.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Mail sent').waitFor();
  const { body: html } = await loadReceivedMail(desktop, colleagueEmail, subject);
  expect(html).toContain('We were late, and I know it. She don’t mind.');
});
