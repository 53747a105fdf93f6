/*
 * Opens mails that are awkward to show and checks what the reading pane makes of them: a
 * newsletter with pictures, active content, extreme nesting, and a drawing that freezes the page.
 * Except for the newsletter, the mails are handed to the local service while the application runs,
 * and are opened from the inbox once they arrive. Mail bodies are shown in an iframe, or as plain
 * text under data-mail-body="text" when the HTML is too much. The last test follows a conversation
 * tab over a restart.
 */
import { sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { inboxRows, tab } from './support/mainWindow.ts';
import { until } from './support/startApplication.ts';
import { waitForStoredTabs } from './support/storedTabs.ts';

const desktop = setUpTestDesktop();

const pane = (page: Page) => page.getByRole('region', { name: 'Reading pane' });
const conversation = (page: Page) => page.getByRole('region', { name: 'Conversation' });
const from = { name: 'Harbour pilot', email: 'pilot@harbour.example' };

it('reads a newsletter with its pictures, and moves on after filing it', async () => {
  const { page } = await desktop.startSignedIn();
  const row = inboxRows(page).filter({ hasText: 'Portline Weekly: berth times' });
  await row.click();
  await pane(page)
    .getByRole('heading', { name: /berth times/ })
    .waitFor();
  const body = pane(page).frameLocator('iframe');
  await body.getByText('Forecast').first().waitFor();
  // One is an inline attachment, the other lies on the service.
  const countPictures = () =>
    body
      .locator('img')
      .evaluateAll(
        (images: HTMLImageElement[]) => images.filter((image) => image.naturalWidth > 100).length,
      );
  await expect.poll(countPictures).toBeGreaterThanOrEqual(2);

  await pane(page).getByRole('button', { name: 'More', exact: true }).click();
  // The submenu closes if its entry moves away from below the pointer.
  await until('the folder', async () => {
    await page.getByRole('menuitem', { name: /^Move/ }).hover();
    const folder = page.getByRole('menu', { name: 'Folders' }).getByText('Projects');
    return folder.click({ timeout: 3000 }).then(
      () => true,
      () => false,
    );
  });
  await row.waitFor({ state: 'detached' });
  // After the filing, the list has to have chosen another mail. Its id is read from the marked row
  // and then expected on a finished card in the pane, which shows that list and pane moved on to
  // the same mail.
  const nextId = await inboxRows(page)
    .and(page.locator('[aria-current="true"]'))
    .getAttribute('data-mail-id');
  await pane(page).locator(`[data-mail-card="${nextId}"][aria-busy="false"]`).waitFor();
});

it('shows the text of a hostile mail and runs none of it', async () => {
  const { page } = await desktop.startSignedIn();
  await inboxRows(page).first().waitFor();
  // The script goes into attributes that are themselves in double quotes, so its own quotes are
  // written as entities. The parser turns them back into quotes.
  const attack = 'top.document.title = &quot;owned&quot;';
  desktop.service.control.receiveMail({
    email: sampleEmail,
    from,
    subject: 'Parcel',
    body: `<meta http-equiv="refresh" content="0;url=https://harbour.example/"><p>Pay the fee</p>
      <script>top.document.title = "owned"</script><img src="x" onerror="${attack}">
      <form action="https://harbour.example/"><input autofocus onfocus="${attack}"></form>`,
  });
  await inboxRows(page).getByText('Parcel', { exact: true }).click();
  const body = pane(page).frameLocator('iframe');
  await body.getByText('Pay the fee').click();
  // Two things are checked: that the elements and handlers are gone from the body, and that the
  // title, which each of the scripts would have changed, is still another one.
  expect(
    await body.locator('script, form, [onerror], [onfocus], meta[http-equiv="refresh"]').count(),
  ).toBe(0);
  expect(await page.title()).not.toBe('owned');
});

it('shows a mail of 200,000 nested elements as plain text, without blocking any process', async () => {
  const { page } = await desktop.startSignedIn();
  await inboxRows(page).first().waitFor();
  // None of the elements is closed, so each lies inside the one before it, and the text is 200,000
  // levels deep. The tags alone make up a million characters.
  desktop.service.control.receiveMail({
    email: sampleEmail,
    from,
    subject: 'Nested',
    body: `<img src="cid:logo.png">${'<div>'.repeat(200_000)}At the bottom`,
    pictureNames: ['logo.png'],
  });
  await inboxRows(page).getByText('Nested', { exact: true }).click();
  await pane(page).locator('[data-mail-body="text"]').getByText('At the bottom').waitFor();
});

it('recovers from a mail that freezes the page, and shows it as text from then on', async () => {
  const { application, page } = await desktop.startSignedIn();
  await inboxRows(page).first().waitFor();
  // Each pattern from p1 to p30 draws ten rectangles filled with the pattern before it, and p0 is
  // a single plain one. Painting p2 takes 10 × 10 rectangles, and p30 takes 10 to the power of 30,
  // from a source of only some 300 rectangles.
  const pattern = (id: number, content: string) =>
    `<pattern id="p${id}" width="1" height="1">${content}</pattern>`;
  const layers = Array.from({ length: 30 }, (_, id) =>
    pattern(id + 1, `<rect width="9" height="9" fill="url(#p${id})"/>`.repeat(10)),
  );
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90">${pattern(0, '<rect/>')}${layers.join('')}<rect width="90" height="90" fill="url(#p30)"/></svg>`;
  desktop.service.control.receiveMail({
    email: sampleEmail,
    from,
    subject: 'Frozen',
    body: `<p>Cold</p><img src="data:image/svg+xml;base64,${btoa(svg)}">`,
  });
  // Until it freezes, the page could be taken for its successor.
  const crash = page.waitForEvent('crash');
  await inboxRows(page).getByText('Frozen', { exact: true }).click();
  await crash;
  const restored = await application.page('index');
  // The mail isn’t clicked again: the new page has to come back to it by itself, and has to choose
  // the text view this time.
  await pane(restored).locator('[data-mail-body="text"]').getByText('Cold').waitFor();
});

it('opens a conversation in a tab, and keeps its expand mode over a restart', async () => {
  const { application, page } = await desktop.startSignedIn();
  await inboxRows(page).first().waitFor();
  for (const [index, text] of ['Arriving at six', 'Make it seven', 'Seven it is'].entries()) {
    // One second between the mails gives them a definite order, and the shared sessionId makes
    // them one conversation. “Seven it is” is the newest, and the inbox row is found by its text.
    const date = Date.now() + index * 1000;
    const mail = { subject: 'Tide', body: `<p>${text}</p>`, sessionId: 'tide', date };
    desktop.service.control.receiveMail({ email: sampleEmail, from, ...mail });
  }
  await inboxRows(page).getByText('Seven it is').click();
  await pane(page).getByRole('button', { name: 'View conversation (3 mails)' }).click();
  await tab(page, 'Tide').waitFor();
  await conversation(page).getByRole('button', { name: 'Expand', exact: true }).click();
  await page.getByRole('menuitemradio', { name: 'All mails' }).click();
  // Counting starts at 0, so this waits for the third iframe: all three mails are expanded.
  await conversation(page).locator('iframe').nth(2).waitFor();
  // The choice has to reach the service, and the open tabs the disk, before the application quits.
  // Otherwise the restart could find the old state.
  await expect
    .poll(() => desktop.service.control.countRequests({}).SettingGeneralUpdateSettings)
    .toBeGreaterThan(0);
  await waitForStoredTabs(desktop, page);
  await application.quit();

  // The tab is open again without a click. The oldest mail is expected in the third frame, so the
  // newest comes first, and all three are still expanded.
  const restarted = await desktop.start().page('index');
  await conversation(restarted)
    .locator('iframe')
    .nth(2)
    .contentFrame()
    .getByText('Arriving at six')
    .waitFor();
});
