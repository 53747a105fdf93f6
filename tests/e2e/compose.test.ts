/*
 * Writes, sends and answers mails in the running application, and then disturbs it: the page
 * crashes, the service stops, or the application is quit or killed in the middle of a send. The
 * small locators and helpers at the top find the open mail by role and name, and the tests build
 * on them. Typing goes to whatever has the focus, so the order of clicks and waits matters in each
 * test. A mail that was sent is then read back from the service by recipient and subject, so that
 * success on the screen is not taken as proof of delivery.
 */
import { createHash, randomBytes } from 'node:crypto';
import { join } from 'node:path';
import {
  colleagueEmail,
  connectTestClient,
  sampleEmail,
  seedSignedInProfile,
  unwrap,
} from 'corvane-testing/node';
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { drawBars } from '../../dev-service/sample/drawPicture.ts';
import { callBridge, scriptDialogs } from './desktop/support.ts';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';
import { inboxRows, openModule, tab, waitForMail } from './support/mainWindow.ts';
import { ownGroup, until } from './support/startApplication.ts';
import { readStoredTabs } from './support/storedTabs.ts';

const desktop = setUpTestDesktop();

const subject = 'Berth 12 on Friday';
const meiEmail = 'mei.tanaka@northmere.example';
/**
 * Without exact, Playwright takes a name as a part of the text and ignores case, so other regions
 * whose name contains these words would match too.
 */
const composePage = (page: Page) => page.getByRole('region', { name: 'New mail', exact: true });
const bodyEditor = (page: Page) => composePage(page).getByRole('textbox', { name: 'Message body' });
const subjectInput = (page: Page) => composePage(page).getByRole('textbox', { name: 'Subject' });
const readingPane = (page: Page) => page.getByRole('region', { name: 'Reading pane' });
const digest = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

/**
 * Returns with the caret behind the typed text. The addresses are typed without a click into a
 * field, so this relies on the new mail opening with the focus on its recipients; waiting for the
 * body first keeps the keys from going to the page behind it.
 */
async function startWriting(page: Page, text: string) {
  await page.getByRole('button', { name: 'New mail' }).first().click();
  await bodyEditor(page).waitFor();
  await page.keyboard.type(`${colleagueEmail};${meiEmail};`);
  await subjectInput(page).fill(subject);
  // A plain click would hit the middle of the editor. A point near the top left puts the caret
  // into the first lines, above a signature that may already be there.
  await bodyEditor(page).click({ position: { x: 40, y: 20 } });
  await page.keyboard.type(text);
}

/**
 * Returns once the page has reported the mail as sent. Tests that interrupt a send click the
 * button themselves, because this wait would let the send finish first.
 */
async function send(page: Page) {
  await composePage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Mail sent').waitFor();
}

/**
 * Hands a file to the page's own paste handler. An event made by script inserts nothing by itself,
 * so whatever appears in the editor comes from that handler. The bytes cross into the page as a
 * plain array of numbers and become a File again there.
 */
function pasteFile(target: Locator, name: string, type: string, content: Uint8Array) {
  return target.evaluate(
    (element, file) => {
      const clipboardData = new DataTransfer();
      // The third argument is read as the file's options, from which the constructor takes the
      // type and ignores the name and bytes.
      clipboardData.items.add(new File([new Uint8Array(file.bytes)], file.name, file));
      const init = { clipboardData, bubbles: true, cancelable: true };
      element.dispatchEvent(new ClipboardEvent('paste', init));
    },
    { name, type, bytes: [...content] },
  );
}

it('carries a formatted mail to a colleague, and his reply to all back', async () => {
  const { page: clara } = await desktop.startSignedIn();
  // A mail that is opened at once could start without its signature.
  await until(
    'the signature',
    () => desktop.service.control.countRequests({}).SettingGeneralGetSignatureExt,
  );
  // Random content cannot be mistaken for a sample that the service already holds, so equal
  // digests mean that these 40,000 bytes made the whole way.
  const plan = randomBytes(40_000);
  await startWriting(clara, 'The berth is ');
  // With nothing selected, this switches bold on for what is typed next, so "free" is bold and
  // "The berth is " is not.
  await clara.keyboard.press('Control+b');
  await clara.keyboard.type('free');
  await pasteFile(bodyEditor(clara), 'chart.png', 'image/png', drawBars([0.4, 0.9, 0.6]));
  await bodyEditor(clara).locator('img').waitFor();
  await pasteFile(bodyEditor(clara), 'plan.bin', 'application/octet-stream', plan);
  await send(clara);

  // The colleague gets a home of his own, so that his application runs beside Clara's on a
  // separate, already signed-in profile.
  const home = join(desktop.home, 'jonas');
  await seedSignedInProfile(desktop.service, join(home, '.config/corvane-desktop-local'), [
    colleagueEmail,
  ]);
  const jonas = await desktop.start({ home }).page('index');
  await inboxRows(jonas).getByText(subject, { exact: true }).click();
  const body = readingPane(jonas).frameLocator('iframe');
  await body.locator('b, strong').getByText('free').waitFor();
  await body.getByText('Head of Operations').waitFor();
  // An image that is missing or cannot be decoded has a natural width of 0, so this shows that the
  // picture itself has arrived and not just its element.
  await until('the picture', () =>
    body
      .locator('img')
      .evaluate((image: HTMLImageElement) => image.naturalWidth > 100 || undefined),
  );
  await readingPane(jonas).getByText('plan').first().waitFor();

  const received = await loadReceivedMail(desktop, colleagueEmail, subject);
  const attachment = received.attachList?.find(({ fileName }) => fileName === 'plan.bin');
  if (!attachment) throw new Error('The mail arrived without its attachment.');
  // The new names are those of the query's parameters, so that the shorthand in the next line can
  // build the query.
  const { objectId: m, attachmentId: f, fileName: n } = attachment;
  const query = new URLSearchParams({ et: 'normal', e: colleagueEmail, m, f, n });
  const url = `${desktop.service.url}/attachment/downloadex?${query}`;
  const { accessToken } = desktop.service.control.signIn({ email: colleagueEmail });
  const download = await fetch(url, { headers: { authorization: `Bearer ${accessToken}` } });
  expect(digest(await download.bytes())).toBe(digest(plan));

  await readingPane(jonas).getByRole('button', { name: 'Reply all', exact: true }).first().click();
  await bodyEditor(jonas).waitFor();
  await jonas.keyboard.type('Then we take it.');
  await send(jonas);
  // Mei has no window in this test. Her copy shows that the answer went to the other recipient as
  // well as to the sender.
  expect((await loadReceivedMail(desktop, meiEmail, `Re: ${subject}`)).body).toContain(
    'Then we take it.',
  );

  await tab(clara, 'Mail').click();
  await inboxRows(clara).getByText(`Re: ${subject}`).click();
  await readingPane(clara).getByRole('button', { name: 'View conversation (2 mails)' }).click();
  const conversation = clara.getByRole('region', { name: 'Conversation' });
  await conversation.getByText('The berth is free').first().waitFor();
});

it('opens a filled window for a mailto link from outside', async () => {
  const { page } = await desktop.startSignedIn();
  await inboxRows(page).first().waitFor();
  // The encoded characters would change the link's meaning if they stood bare: %26 is an
  // ampersand, which would otherwise end the subject after "R", and %0D%0A is the line break that
  // must come out as one new line in the body.
  const link = `mailto:${colleagueEmail}?subject=R%26D&body=First%20line%0D%0ASecond%20line`;
  // The second start ends with 0 while the first application keeps running, and the mail has to
  // open in the page of the first.
  expect(await desktop.start({ arguments: [link] }).exited).toBe(0);
  await bodyEditor(page).waitFor();
  expect(await subjectInput(page).inputValue()).toBe('R&D');
  expect((await bodyEditor(page).innerText()).trim()).toBe('First line\nSecond line');
  await send(page);
  expect((await loadReceivedMail(desktop, colleagueEmail, 'R&D')).from.email).toBe(sampleEmail);
});

it('has the draft after a crash of the page, and after the application is killed offline', async () => {
  const { application, page } = await desktop.startSignedIn();
  await startWriting(page, 'Written online.');
  await page.waitForFunction(() => location.hash.includes('draftMailId'));
  await until('the text on the service', async () => {
    // Each attempt opens a connection and closes it before looking at the answer, so that repeated
    // attempts, or an answer that unwrap rejects, leave none open.
    const { client, dispose } = connectTestClient(desktop.service, sampleEmail);
    const query = JSON.stringify({ folderId: '5' });
    const drafts = await client.request('MailQueryMailList', { query, offset: 0, length: 20 });
    dispose();
    return JSON.stringify(unwrap(drafts)).includes('Written online.') || undefined;
  });

  const browser = await page.context().browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await browser?.send('SystemInfo.getProcessInfo')) ?? {};
  // The listener has to be there before the kill, or the event could pass unheard and the test
  // would wait for ever.
  const crashed = new Promise((resolve) => page.once('crash', resolve));
  for (const { type, id } of processInfo) if (type === 'renderer') process.kill(id, 'SIGKILL');
  await crashed;
  // The page is looked up anew on each attempt, and an error counts as not visible, because a page
  // found during the reload can vanish before it is asked.
  const reloaded = await until('the reloaded page', async () => {
    const found = await application.page('index');
    return (await bodyEditor(found)
      .isVisible()
      .catch(() => false))
      ? found
      : undefined;
  });
  // The click puts the caret into the restored line and End moves it behind the text, so that the
  // offline words continue the same line, as the pattern at the end expects.
  await bodyEditor(reloaded).getByText('Written online.').click();

  const startService = await desktop.stopService();
  await reloaded.keyboard.press('End');
  await reloaded.keyboard.insertText(' And offline.');
  // A killed application gets no chance to save, so the text must be reported as stored before the
  // kill.
  await reloaded.getByText('Saved on this computer only').waitFor();
  await application.kill();

  await startService();
  const restarted = await desktop.start().page('index');
  await bodyEditor(restarted).getByText('And offline.').waitFor();
  await send(restarted);
  // The dot between the sentences stands for one character of either kind, as an editor may store
  // a typed space as a non-breaking one.
  expect((await loadReceivedMail(desktop, colleagueEmail, subject)).body).toMatch(
    /online\..And offline\./,
  );
});

it('keeps what was typed last when the desktop ends the application', async () => {
  const { application, page } = await desktop.startSignedIn();
  await startWriting(page, 'Typed just before the end.');
  await openModule(page, 'Calendar');
  await page.getByRole('button', { name: 'New event', exact: true }).click();
  const title = (of: Page) => of.getByRole('textbox', { name: 'Title', exact: true });
  await title(page).fill('Tide review');
  // Follows the last input without a wait for saving, so quitting itself has to keep both the mail
  // and the event.
  await application.quit();
  const restarted = await desktop.start().page('index');
  // No module is opened after the restart: the event that was in front has to be there again by
  // itself, and the mail is a tab behind it, named by its subject.
  await title(restarted).waitFor();
  expect(await title(restarted).inputValue()).toBe('Tide review');
  await tab(restarted, subject).click();
  await bodyEditor(restarted).getByText('Typed just before the end.').waitFor();
  expect(await subjectInput(restarted).inputValue()).toBe(subject);
});

it('lets a mail leave that is being sent when the desktop ends the application', async () => {
  const { control } = desktop.service;
  const { application, page } = await desktop.startSignedIn();
  await startWriting(page, 'Sent just before the end.');
  control.delay({ request: 'MailSendMail', milliseconds: 1500 });
  await composePage(page).getByRole('button', { name: 'Send', exact: true }).click();
  // The request has reached the service, which delays it by 1.5 seconds, so the quit comes while
  // the send is still under way.
  await until('the send', () => control.countRequests({}).MailSendMail);
  await application.quit();
  // Read once and without retries: the mail has to be with the service by the time the quit has
  // returned.
  const received = await loadReceivedMail(desktop, colleagueEmail, subject);
  expect(received.body).toContain('Sent just before the end.');

  const restarted = await desktop.start().page('index');
  // A count does not wait for anything, so before the page has loaded, a count of 0 tabs would
  // prove nothing.
  await waitForMail(restarted);
  expect(await tab(restarted, subject).count()).toBe(0);
});

it('knows that a mail has left when all processes end while it is being sent', async () => {
  const { control } = desktop.service;
  const { application, page } = await desktop.startSignedIn({ launcher: ownGroup });
  await startWriting(page, 'Sent as the power went.');
  // Killed processes write nothing more, so the draft's id has to be in the stored tabs before the
  // send begins.
  await expect.poll(() => readStoredTabs(desktop)).toContain('draftMailId');
  control.hold({ request: 'MailSendMail' });
  await composePage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await until('the send', () => control.countRequests({}).MailSendMail);
  await application.killAll();
  // Released after all processes have ended, so the application cannot have seen the answer to its
  // send.
  control.release({ request: 'MailSendMail' });
  const received = await until('the mail', () =>
    loadReceivedMail(desktop, colleagueEmail, subject).catch(() => undefined),
  );
  expect(received.body).toContain('Sent as the power went.');

  const restarted = await desktop.start().page('index');
  await restarted.getByText('Mail sent').waitFor();
  await waitForMail(restarted);
  expect(await composePage(restarted).count()).toBe(0);
  // Still the one request from before the kill: the restarted application reported the mail as
  // sent without sending it again.
  expect(control.countRequests({}).MailSendMail).toBe(1);
});

it('asks before it quits or moves its data with unsaved changes', async () => {
  const dialogs = await scriptDialogs(desktop);
  const { page } = await desktop.startSignedIn({ environment: dialogs.environment });
  // Saving fails for the whole test, so the text stays unsaved and both questions have a reason to
  // appear.
  desktop.service.control.failNext({
    request: 'MailSaveMail',
    failure: { status: 503 },
    times: 99,
  });
  await startWriting(page, 'Not saved yet');
  // The answer is laid down before the action that raises the question. With 1 the window stays
  // open here, and the move further down is cancelled.
  await dialogs.press(1);
  await page.getByRole('banner').getByRole('button', { name: 'Close' }).click();
  await until('the question', async () => (await dialogs.shown()).trim());
  await bodyEditor(page).getByText('Not saved yet').waitFor();

  // The same script also plays the folder dialog, where the answer is a path instead of a button's
  // number.
  await dialogs.press(desktop.home);
  const { value } = await callBridge<{ value: { candidateId: string } }>(
    page,
    'dataDirectory',
    'selectTarget',
  );
  await dialogs.press(1);
  expect(
    await callBridge(page, 'dataDirectory', 'confirmMigration', value.candidateId),
  ).toMatchObject({ value: { status: 'cancelled' } });
  // Questions that come after this, such as at the end of the application, get the other answer
  // and do not hold it back.
  await dialogs.press(0);
});
