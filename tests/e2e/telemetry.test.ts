/*
 * Drives the built desktop application against a test service and compares the events and traces
 * which that service has received with what the user did. Each test makes its own start and then
 * polls, since reports arrive some time after their cause. Several tests stop the service or end
 * the application on purpose, then start again to see that what was held back still comes. Others
 * look for what must be absent: private text, a second copy, a recorder with the wrong digest, or
 * any report where telemetry is off.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { connectTestClient, sampleEmail, unwrap } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { callBridge } from './desktop/support.ts';
import { setUpTestDesktop } from './support/desktop.ts';
import { inboxRows, tab, waitForMail } from './support/mainWindow.ts';
import { startWorkingDay, workThroughDay } from './support/workingDay.ts';

/**
 * Shared by all tests here. Exact counts and the empty result of the last test hold only if no
 * records of an earlier test are left when the next one begins.
 */
const desktop = setUpTestDesktop();
/**
 * An invented word that no report contains by chance. The first test plants it wherever a user's
 * text can occur, so a single hit proves a leak.
 */
const mark = 'Zyxqua';

const readTelemetry = () => desktop.service.control.readTelemetry({});
const namesOf = (records: readonly Record<string, unknown>[]) => records.map(({ p1 }) => p1);
const countEvents = (name: string) =>
  namesOf(readTelemetry().events).filter((one) => one === name).length;
/** The reports of errors and crashes, in short. */
const readFailures = () =>
  readTelemetry().traces.flatMap(({ type, p1, p6, c1 }) => {
    if (type === 'error') return [p6];
    return type === 'custom' && p1 !== 'AppRunningTime' ? [`${p1} ${c1}`] : [];
  });
const checkForUpdate = (page: Page) => callBridge(page, 'appMenu', 'activate', 'checkForUpdate');
const hasRecorder = (page: Page) => page.evaluate(() => 'Wendrel' in globalThis);

/** What the sample mailbox shows: subjects, names and the beginnings of its mails. */
async function listMailTexts(): Promise<string[]> {
  const { client, dispose } = connectTestClient(desktop.service, sampleEmail);
  const query = JSON.stringify({ folderId: '2' });
  const { dataList } = unwrap(
    await client.request('MailQueryMailList', { query, offset: 0, length: 100 }),
  );
  dispose();
  // Texts of up to five characters could turn up in a report by accident, so "Hello" is dropped
  // and "Berths" stays. The summary is cut to 20 characters because a report that quotes only the
  // beginning of a mail must be found, too.
  return dataList.flatMap(({ subject, summary, from }) =>
    [subject, summary?.slice(0, 20), from?.displayName].flatMap((text) =>
      text && text.length > 5 ? [text] : [],
    ),
  );
}

it('reports what a user did on a day, and nothing that they wrote, read or typed', async () => {
  const { control } = desktop.service;
  control.receiveMail({
    email: sampleEmail,
    from: { name: mark, email: `${mark}@harbour.example` },
    subject: `${mark} in the subject`,
    body: `<p>${mark} <img src="http://192.0.2.1/${mark}.png?token=${mark}"></p>`,
    fileNames: [`${mark}.pdf`],
  });
  const day = await startWorkingDay(desktop);
  const { application, page } = day;
  await inboxRows(page).filter({ hasText: mark }).click();
  const reading = page.getByRole('region', { name: 'Reading pane' });
  // The body is rendered in a frame of its own, so a search in the page itself wouldn't find it.
  await reading.frameLocator('iframe').getByText(mark).first().waitFor();
  await page.keyboard.press('Control+Shift+F');
  await page.keyboard.type(mark);
  await page.keyboard.press('Enter');
  await page.getByRole('region', { name: 'Results' }).getByText(mark).first().waitFor();
  await tab(page, 'Mail').click();
  await inboxRows(page).filter({ hasText: 'Confidential: salary' }).click();
  const form = reading.frameLocator('iframe');
  await form.locator('input#password').fill(mark);
  await form.getByRole('link').first().click();
  // Errors quote what they are about.
  await page.evaluate((text) => void Promise.reject(new Error(`No folder ${text}`)), `"${mark}"`);
  // Read before the day's work, so the list doesn't depend on what that work does to the inbox.
  const texts = await listMailTexts();
  // With an empty list, the search for leaks below would pass without having compared anything.
  expect(texts.length).toBeGreaterThan(60);

  await workThroughDay(desktop, day);
  await application.quit();
  // The next start sends what was left.
  await desktop.start().page('index');
  await expect.poll(() => namesOf(readTelemetry().traces)).toContain('AppRunningTime');
  // These polls also hold back the snapshot below: taken too early, it would lack the very records
  // in which a text could have leaked. Order and further names don't matter.
  await expect
    .poll(() => namesOf(readTelemetry().events))
    .toEqual(
      expect.arrayContaining([
        'corvane-desktop-after-login',
        ...['mail_read.exposure', 'reply.click', 'send_mail.click', 'shortcut'],
      ]),
    );
  await expect
    .poll(() => namesOf(readTelemetry().traces))
    .toEqual(expect.arrayContaining(['requestClient/MailSendMail', 'MAIL_READ', 'settings']));

  const { events, traces } = readTelemetry();
  // The page threw `No folder "Zyxqua"`. The message has to arrive without the quoted part, but
  // still has to arrive.
  expect(traces).toContainEqual(expect.objectContaining({ type: 'error', message: 'No folder' }));
  const reported = JSON.stringify({ events, traces });
  // Besides the mark, these are words from the day's work and the home folder, which paths in
  // errors would reveal.
  const typed = [mark, 'Gladly', 'crane', 'hartog', 'Berth plan', 'Archives', desktop.home];
  typed.push('glad to see', 'ends in May', 'tour begins', 'By the older way');
  // Keeps the texts that were found, so a failure names them. Case is ignored, as an address may
  // have been put in lower case.
  const leaked = [...texts, ...typed].filter((text) =>
    reported.toLowerCase().includes(text.toLowerCase()),
  );
  expect(leaked).toEqual([]);
}, 900_000);

it('reports a killed page, an uncaught exception and a crashed browser, each once', async () => {
  // Nothing in the client throws on request.
  const trigger = join(desktop.home, 'throw');
  // The file is removed before the throw, so writing it once causes one exception and not another
  // every 50 ms. `unref` keeps the timer from holding the process open.
  const thrower = `
    import { existsSync, rmSync } from 'node:fs';
    setInterval(() => {
      if (!existsSync('${trigger}')) return;
      rmSync('${trigger}');
      throw new TypeError('Planned for "${mark}"');
    }, 50).unref();`;
  // Node splits this variable at spaces, so the script has to be encoded to remain a single
  // option.
  const environment = {
    NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(thrower)}`,
  };
  const { application, page } = await desktop.startSignedIn({ environment });
  await waitForMail(page);
  // The page only leads to its browser, which knows the system's process ids. Without a browser
  // the list is empty, nothing is killed, and the next poll fails.
  const processes = async (seen: Page, type: string) => {
    const session = await seen.context().browser()?.newBrowserCDPSession();
    const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
    return processInfo.filter((one) => one.type === type).map(({ id }) => id);
  };
  for (const id of await processes(page, 'renderer')) process.kill(id, 'SIGKILL');
  // Each later list repeats the earlier entries, so a report that comes a second time makes the
  // next comparison fail.
  await expect.poll(readFailures).toEqual(['ProcessKilled 9']);
  const recovered = await application.page('index');
  await waitForMail(recovered);

  await writeFile(trigger, '');
  const exception = 'ELECTRON_UNCAUGHT_EXCEPTION';
  await expect.poll(readFailures).toEqual(['ProcessKilled 9', exception]);
  const { message } = readTelemetry().traces.find(({ p6 }) => p6 === exception) ?? {};
  // Here, too, the quoted mark is gone: `Planned for "Zyxqua"` has become "Planned for".
  expect(message).toMatch(/^UncaughtException.* name: TypeError ,message: Planned for, stack: at /);

  // Nobody can hear of this one before the next start.
  const startService = await desktop.stopService();
  // The browser process is the application's main process, so nothing is left running that could
  // report its end.
  for (const id of await processes(recovered, 'browser')) process.kill(id, 'SIGKILL');
  await application.exited;
  // The service has to be back before the application starts, to receive the report of the crash.
  await startService();
  await waitForMail(await desktop.start().page('index'));
  await expect.poll(readFailures).toEqual(['ProcessKilled 9', exception, 'BrowserGone SIGKILL']);
}, 600_000);

it('sends what it can once a failing, silent or absent service is back', async () => {
  const { control } = desktop.service;
  control.failNext({ request: '/telemetry/traces', failure: { status: 500 }, times: 2 });
  control.failNext({ request: '/telemetry/traces', failure: 'badGateway' });
  const { page } = await desktop.startSignedIn();
  await waitForMail(page);
  await expect.poll(() => countEvents('corvane-desktop-after-login')).toBe(1);
  await expect.poll(() => readTelemetry().traces.length, { timeout: 120_000 }).toBeGreaterThan(20);
  const { traces } = readTelemetry();
  // A batch that is sent again after a failure must not count twice. Two equal entries would make
  // the set smaller than the list.
  const requests = traces.flatMap(({ type, p1, p5 }) => (type === 'api' ? [`${p1} ${p5}`] : []));
  expect(new Set(requests).size).toBe(requests.length);

  const startService = await desktop.stopService();
  // Each check has to end before the next begins. The three made without a service and the one
  // after its return give the four events expected below, so none may be lost.
  for (const _check of [1, 2, 3]) {
    await checkForUpdate(page);
    await expect
      .poll(() => callBridge(page, 'updater', 'getCurrentState'))
      .not.toMatchObject({ activity: { type: 'checking' } });
  }
  await startService();
  await checkForUpdate(page);
  await expect.poll(() => countEvents('corvane-desktop-update-check')).toBe(4);
}, 600_000);

it('reports after the next start what a user did right before the end', async () => {
  const { application, page } = await desktop.startSignedIn();
  await waitForMail(page);
  await expect.poll(() => countEvents('corvane-desktop-after-login')).toBe(1);
  // The recorder comes from the service, so it has to be loaded before that stops.
  await expect.poll(() => hasRecorder(page)).toBe(true);
  const startService = await desktop.stopService();
  await page.keyboard.press('Control+Shift+F');
  // The window can be gone before the call is answered, and that rejection is expected.
  await callBridge(page, 'currentWindow', 'close').catch(() => undefined);
  await application.exited;
  await startService();
  await waitForMail(await desktop.start().page('index'));
  await expect.poll(() => countEvents('shortcut')).toBe(1);
}, 300_000);

it('asks what was wrong with a translation, and rests once the user has answered', async () => {
  const subject = 'Neue Ankunftszeit';
  desktop.service.control.receiveMail({
    email: sampleEmail,
    from: { name: 'Anke Brandt', email: 'a.brandt@alster-reederei.example' },
    subject,
    body: `<p>Guten Tag,</p>
      <p>das Schiff ist wegen des Sturms verspätet und wird erst am Donnerstag anlegen.</p>
      <p>Bitte bestätigen Sie uns die Ladung und den Liegeplatz.</p>
      <p>Mit freundlichen Grüßen</p>`,
  });
  const { application, page } = await desktop.startSignedIn();
  async function translate(at: Page) {
    await waitForMail(at);
    await expect.poll(() => hasRecorder(at)).toBe(true);
    await inboxRows(at).filter({ hasText: subject }).first().click();
    await at.getByRole('button', { name: 'Translate', exact: true }).click();
  }
  const rate = (at: Page) => at.getByRole('button', { name: 'Poor translation' }).click();
  await translate(page);
  // Asked in the first run only. `translate` doesn't answer this dialog, so the second run relies
  // on the consent being kept.
  await page.getByRole('dialog').getByRole('button', { name: 'Agree' }).click();
  await rate(page);
  const survey = page.getByRole('region', { name: 'What was wrong with the translation?' });
  await survey.getByRole('button', { name: 'Wrong meaning' }).click();
  await survey.getByRole('button', { name: 'Send' }).click();
  await survey.getByText('Thank you').waitFor();
  await expect
    .poll(() => readTelemetry().events.filter(({ type }) => type === 'survey'))
    .toEqual([expect.objectContaining({ survey_id: 'mail-translation-feedback' })]);

  await application.quit();
  const next = await desktop.start().page('index');
  await translate(next);
  await rate(next);
  // The plug-in has decided once the UI is there.
  await expect.poll(() => next.evaluate(() => 'ORVIKPluginSurveyUI' in globalThis)).toBe(true);
  // `count` doesn't wait, so a survey about to be drawn would be missed without this pause.
  await next.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
  expect(await next.locator('.orvik-survey').count()).toBe(0);
}, 300_000);

it('runs no recorder that differs from its digest, and goes on without', async () => {
  desktop.service.control.failNext({ request: '/telemetry/recorder.js', failure: 'halfJson' });
  const { page } = await desktop.startSignedIn();
  const refused = page.waitForEvent('console', (message) =>
    message.text().includes('Trivo SDK load failed'),
  );
  await refused;
  expect(await hasRecorder(page)).toBe(false);
  // Reading mail has to work without the recorder.
  await inboxRows(page).filter({ hasText: 'August figures' }).click();
  await page.getByRole('heading', { name: 'August figures' }).waitFor();
});

it('has neither tracker nor trace client where the edition forbids reports', async () => {
  const { application, page } = await desktop.startSignedIn({
    environment: { CORVANE_TELEMETRY: 'off' },
  });
  await waitForMail(page);
  expect(await callBridge(page, 'telemetry', 'getPageSettings')).toBeUndefined();
  await inboxRows(page).first().click();
  await checkForUpdate(page);
  await (await application.page('updaterWindow')).getByRole('heading').waitFor();
  const loaded = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name }) => name),
  );
  expect(loaded.filter((name) => /telemetry/i.test(name))).toEqual([]);
  expect(await hasRecorder(page)).toBe(false);
  // Compared after quitting, so that anything sent on the way out would count as well.
  await application.quit();
  expect(readTelemetry()).toEqual({ events: [], traces: [] });
});
