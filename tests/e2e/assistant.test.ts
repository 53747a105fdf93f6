import { colleagueEmail, connectTestClient, sampleEmail, unwrap } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';
import { inboxRows } from './support/mainWindow.ts';

const desktop = setUpTestDesktop();
const senderEmail = 'mei.tanaka@northmere.example';

const pane = (page: Page) => page.getByRole('region', { name: 'Reading pane' });
const summary = (page: Page) => pane(page).getByRole('region', { name: 'Summary' });
const panel = (page: Page) => pane(page).getByRole('region', { name: 'Assistant' });

async function openMail(page: Page, subject: string) {
  await inboxRows(page).filter({ hasText: subject }).first().click();
  await pane(page).getByRole('heading', { name: subject }).waitFor();
}

/** Which of the assistant's scripts the page has loaded. */
const listLoadedScripts = (page: Page) =>
  page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .map(({ name }) => name)
      .filter((name) =>
        /(?:MailDigest|ReplyAnswer|AiPowerEditPanel|answerView)[^/]*\.js/.test(name),
      ),
  );

async function countMails(email: string, subject: string) {
  const { client, dispose } = connectTestClient(desktop.service, email);
  const query = JSON.stringify({ folderId: '2' });
  const { dataList } = unwrap(
    await client.request('MailQueryMailList', { query, offset: 0, length: 50 }),
  );
  dispose();
  return dataList.filter((row) => row.subject === subject).length;
}

it('summarises a mail after the user has agreed, and stops when another mail opens', async () => {
  const { page } = await desktop.startSignedIn();
  await openMail(page, 'August figures');
  await pane(page).getByRole('group', { name: 'Suggested replies' }).waitFor();
  expect(await listLoadedScripts(page)).toEqual([]);

  desktop.service.control.planAnswer({ email: sampleEmail, fault: 'stall' });
  await pane(page).getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Summarise' }).click();
  const question = page.getByRole('dialog', { name: 'Use the assistant?' });
  await question.getByRole('button', { name: 'Agree' }).click();
  await summary(page)
    .getByText(/^August was/)
    .first()
    .waitFor();
  expect(desktop.service.control.countRunningAnswers({})).toBe(1);

  await openMail(page, 'Lunch?');
  await summary(page).waitFor({ state: 'detached' });
  await expect.poll(() => desktop.service.control.countRunningAnswers({})).toBe(0);

  await openMail(page, 'August figures');
  await pane(page).getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Summarise' }).click();
  await summary(page).getByText('Send Mei your comment').first().waitFor();
});

it('sends a suggested reply once, to the sender alone, and opens another in a composer', async () => {
  const { page } = await desktop.startSignedIn();
  await openMail(page, 'August figures');
  await pane(page).getByRole('button', { name: 'Agree', exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Agree' }).click();
  const send = panel(page).getByRole('button', { name: 'Send to Mei Tanaka' });
  await send.waitFor();
  const shown = await panel(page).locator('p').allInnerTexts();
  expect(shown.join('\n')).toMatch(/Dear Mei.*comment by Thursday noon/s);
  await send.dblclick();
  await page.getByText('Reply sent').waitFor();
  await panel(page).waitFor({ state: 'detached' });

  const subject = 'Re: August figures';
  const reply = await loadReceivedMail(desktop, senderEmail, subject);
  expect(reply.to?.map(({ email }) => email)).toEqual([senderEmail]);
  const body = await page.evaluate(
    (html) => new DOMParser().parseFromString(html, 'text/html').body.textContent,
    reply.body ?? '',
  );
  for (const paragraph of shown) expect(body).toContain(paragraph.split('\n')[0]);
  expect(await countMails(senderEmail, subject)).toBe(1);
  expect(await countMails(colleagueEmail, subject)).toBe(0);

  await pane(page).getByRole('button', { name: 'Say it your way' }).click();
  const prompt = page.getByRole('textbox', { name: 'What should the assistant write?' });
  await prompt.and(page.locator(':focus')).waitFor();
  await page.keyboard.type('the slides need another chart');
  await page.keyboard.press('Enter');
  await panel(page)
    .getByText(/slides need another chart\./)
    .waitFor();
  await panel(page).getByRole('button', { name: 'Edit first' }).click();
  const composed = page.getByRole('textbox', { name: 'Message body' });
  await composed.getByText(/slides need another chart\./).waitFor();
  expect(await countMails(senderEmail, subject)).toBe(1);
});
