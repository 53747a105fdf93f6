/*
 * Searches mail with the service running, with it stopped, and with one of its requests failing.
 * The mails of the first test are chosen so that each filter changes the number of results, which
 * makes the filters and the way back countable. Both tests also check the notice that only saved
 * mail is shown, and that it goes away once the service answers again.
 */
import { sampleEmail } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { inboxRows } from './support/mainWindow.ts';

const desktop = setUpTestDesktop();

it('searches, narrows, goes back, and searches the saved mail when offline', async () => {
  const { page } = await desktop.startSignedIn();
  await inboxRows(page).first().waitFor();
  const ida = { name: 'Ida Lund', email: 'ida@pilots.example' };
  // All three match “zebra”, the first one only in its body and from another folder than the
  // inbox. That gives 3 results, 2 from Ida, and 1 of hers in the inbox.
  const mails = [
    { from: ida, subject: 'Paint order', body: '<p>Six cans for the zebra</p>', folderId: '104' },
    { from: { email: 'per@tugs.example' }, subject: 'Zebra mussels' },
    { from: ida, subject: 'Zebra crossing' },
  ];
  for (const mail of mails) desktop.service.control.receiveMail({ email: sampleEmail, ...mail });
  await inboxRows(page).getByText('Zebra crossing').waitFor();

  const results = page.getByRole('region', { name: 'Results' });
  const filters = page.getByRole('region', { name: 'Search filters' });
  const rowCount = () => expect.poll(() => results.locator('[data-mail-id]').count());
  await page.keyboard.press('Control+Shift+F');
  await page.keyboard.type('zebra');
  await page.locator('search').getByText('Zebra mussels').waitFor();
  await page.keyboard.press('Enter');
  await rowCount().toBe(3);

  await results.getByText('Paint order').click();
  const body = page.getByRole('tabpanel').frameLocator('iframe').first();
  // Inside the mail, hits are marked through the CSS highlight registry, which adds no elements.
  // The function runs in the iframe, so it reads that document’s registry, and a range turned into
  // a string gives the text it covers. The result list uses mark elements instead.
  const readHits = () =>
    body
      .getByText('Six cans')
      .evaluate(() => [...CSS.highlights.values()].flatMap((ranges) => [...ranges].map(String)));
  await expect.poll(readHits).toEqual(['zebra']);
  expect(await results.locator('mark').allTextContents()).toContain('zebra');

  await filters.getByRole('button', { name: 'Ida Lund 2' }).click();
  await filters.getByRole('button', { name: 'Inbox 1' }).click();
  await rowCount().toBe(1);
  // Each filter is a step in the page’s history, so going back removes them one at a time: from 1
  // to 2, then to 3.
  await page.goBack();
  await rowCount().toBe(2);
  await page.goBack();
  await rowCount().toBe(3);

  // Stopping the service hands back the function that starts it again.
  const startService = await desktop.stopService();
  await page.getByRole('searchbox').fill('crossing');
  await page.keyboard.press('Enter');
  await results.getByText("You're offline").waitFor();
  await results.getByText('Zebra crossing').waitFor();

  await startService();
  await results.getByRole('button', { name: 'Search again' }).click();
  await results.getByText('Only mail saved').waitFor({ state: 'detached' });
  await results.getByText('Zebra crossing').waitFor();
});

it('says that a list holds only the saved mail, until it is refreshed', async () => {
  const { page } = await desktop.startSignedIn();
  await inboxRows(page).first().waitFor();
  const { control } = desktop.service;
  // With 99 failures, repeated attempts fail too, and the notice stays until the reset below.
  control.failNext({ request: 'MailQueryMailList', failure: 'cutConnection', times: 99 });
  await page.getByRole('treeitem', { name: 'Follow-up' }).click();
  const notice = page.getByText('Only mail saved on this computer is shown');
  await notice.waitFor();

  control.reset({});
  await page.getByRole('button', { name: 'Refresh' }).click();
  await notice.waitFor({ state: 'detached' });
  // The arrow key has to choose a row without a click into the list first.
  await page.keyboard.press('ArrowDown');
  await page.locator('[data-mail-id][aria-current="true"]').waitFor();
});
