/*
 * Has the assistant write a mail, and checks which answer ends up in it and what happens to a
 * request whose window is closed. The service's control plans each answer before the page asks for
 * it, so the texts are known in advance. The first test goes through the assistant mostly by
 * keyboard and therefore waits for the focus before typing. Both tests meet a consent dialog after
 * their first prompt and must agree before an answer can come.
 */
import { colleagueEmail, sampleEmail } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';
import { tab } from './support/mainWindow.ts';

const desktop = setUpTestDesktop();

it('writes a mail by keyboard from a template, and sends the answer that was chosen', async () => {
  const { page } = await desktop.startSignedIn();
  const { control } = desktop.service;
  const subject = 'Thank you';
  await page.getByRole('button', { name: 'New mail' }).first().click();
  const compose = page.getByRole('region', { name: 'New mail', exact: true });
  const body = compose.getByRole('textbox', { name: 'Message body' });
  await body.waitFor();
  await page.keyboard.type(`${colleagueEmail};`);
  await compose.getByRole('textbox', { name: 'Subject' }).fill(subject);
  await compose.getByRole('button', { name: 'Assistant', exact: true }).waitFor();
  // Moves the focus out of the text to the editor's buttons, where the arrow key goes from one to
  // the next.
  await body.press('Alt+F10');
  const isReached = () => page.evaluate(() => document.activeElement?.textContent === 'Assistant');
  // The limit of 40 steps ends the search if the button is not there; Enter then opens something
  // else or nothing, and the wait for the prompt fails.
  for (let count = 0; count < 40 && !(await isReached()); count += 1) {
    await page.keyboard.press('ArrowRight');
  }
  await page.keyboard.press('Enter');

  const prompt = page.getByRole('textbox', { name: 'What should the assistant write?' });
  await prompt.and(page.locator(':focus')).waitFor();
  await compose.getByRole('button', { name: 'Prompt templates' }).press('Enter');
  await page.getByRole('menuitem', { name: 'Thank-you' }).press('Enter');
  // The focus has to be back in the prompt after the menu closes, or the words meant to complete
  // the template would be typed elsewhere.
  await prompt.and(page.locator(':focus')).waitFor();
  await page.keyboard.type('the tour of pier 4');
  control.planAnswer({ email: sampleEmail, content: 'It was a **great** tour.' });
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Agree' }).click();
  await compose.getByRole('button', { name: 'Insert' }).waitFor();
  control.planAnswer({ email: sampleEmail, content: 'Nice pier.' });
  await compose.getByRole('button', { name: 'Try again' }).press('Enter');
  await compose.getByText('Nice pier.').first().waitFor();
  // Goes back from the second answer to the first, so that Insert has to take the answer on
  // display and not the latest one.
  await compose.getByRole('button', { name: 'left-arrow' }).press('Enter');
  await compose.getByText('It was a great tour.').first().waitFor();
  await compose.getByRole('button', { name: 'Insert' }).press('Enter');
  await body.getByText('It was a great tour.').waitFor();

  await compose.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Mail sent').waitFor();
  const { body: html } = await loadReceivedMail(desktop, colleagueEmail, subject);
  // The asterisks of the planned answer must have become real bold markup in the mail that was
  // received, whichever of the two tags the editor uses.
  expect(html).toMatch(/great<\/(?:b|strong)>/);
  expect(html).not.toContain('Nice pier');
});

it('ends the request when its window closes', async () => {
  const { page } = await desktop.startSignedIn();
  const { control } = desktop.service;
  await page.getByRole('button', { name: 'New mail' }).first().click();
  const compose = page.getByRole('region', { name: 'New mail', exact: true });
  await compose.getByRole('button', { name: 'Assistant', exact: true }).click();
  await page
    .getByRole('textbox', { name: 'What should the assistant write?' })
    .and(page.locator(':focus'))
    .waitFor();
  // A stalled answer does not finish by itself, so the count holds at 1 until the window closes,
  // and its fall to 0 shows that closing ended the request.
  control.planAnswer({ email: sampleEmail, fault: 'stall' });
  await page.keyboard.type('Invite Mei');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'Agree' }).click();
  await expect.poll(() => control.countRunningAnswers({})).toBe(1);
  await tab(page, 'New mail').press('Delete');
  await page.getByRole('button', { name: "Don't save" }).click();
  await expect.poll(() => control.countRunningAnswers({})).toBe(0);
});
