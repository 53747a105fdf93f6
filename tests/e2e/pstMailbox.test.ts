/*
 * Takes mailboxes in the PST format through the application in both directions. The first test
 * writes a PST file, imports it, and follows one of its mails through search, download, reply and
 * forward until the mailbox is removed again. The second test exports to such a file, kills the
 * application halfway, and imports what the next export produces. File dialogs are answered by
 * scripts whose settings reach the application through its environment, so these have to exist
 * before it starts.
 */
import { randomBytes } from 'node:crypto';
import { mkdir, readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { colleagueEmail, sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { memorySource, writeTestPst } from 'pst-file-writer/testing';
import { expect, it } from 'vitest';
import { drawBars } from '../../dev-service/sample/drawPicture.ts';
import { scriptFileDialogs, setUpTestDesktop, watchBrowser } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';
import { tab, waitForMail } from './support/mainWindow.ts';
import { goToSettingsPage, importChosenFile, openSettings } from './support/settings.ts';

const desktop = setUpTestDesktop();

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

it('imports a PST file, and finds, reads and answers a mail of it', async () => {
  const picture = Buffer.from(drawBars([0.4, 0.9, 0.6]));
  const plan = randomBytes(40_000);
  // The inbox gets 150 mails, numbered from 0, so “Tide table 149” is the last of them. The mail
  // that the test works with lies one folder deeper and has one attachment of each kind: a picture
  // shown in the text by its content id, and an ordinary file.
  const open = await writeTestPst(join(desktop.home, 'Harbour 2019.pst'), {
    Inbox: Array.from({ length: 150 }, (_, number) => ({ subject: `Tide table ${number}` })),
    'Inbox/Projects': [
      {
        subject: 'Dredging',
        from: { name: 'Jonas', emailAddress: colleagueEmail },
        sentAt: new Date('2019-05-06T08:00:00Z'),
        htmlBody: '<p>Depths near the lighthouse:</p><img src="cid:chart">',
        attachments: [
          {
            kind: 'inline-image',
            contentId: 'chart',
            mimeType: 'image/png',
            source: memorySource(picture),
          },
          { kind: 'ordinary', filename: 'plan.pdf', source: memorySource(plan) },
        ],
      },
    ],
  });
  const save = join(desktop.home, 'saved.bin');
  // The watcher stands in for the program that opens files, so the test can learn which file was
  // handed over.
  const viewer = await watchBrowser(desktop);
  const environment = {
    ...(await scriptFileDialogs(desktop, { open, save })),
    ...viewer.environment,
  };
  const { page } = await desktop.startSignedIn({ environment });
  await waitForMail(page);
  await openSettings(page);
  await importChosenFile(page);

  await button(page, 'Open').click();
  await page.getByText('Tide table 149').waitFor();
  // “lighthouse” stands in the HTML body and not in any subject, so a hit means that the search
  // reads the text of imported mails.
  await page.getByRole('textbox', { name: 'Search “Harbour 2019”' }).fill('lighthouse');
  await page.getByRole('region', { name: 'Search results' }).getByText('Dredging').click();
  const pane = page.getByRole('region', { name: 'Reading pane' });
  const image = pane.frameLocator('iframe').locator('img');
  // A picture that can’t be loaded keeps a naturalWidth of 0. More than 100 means that “cid:chart”
  // was resolved to the attachment and decoded.
  await expect
    .poll(() => image.evaluate((element: HTMLImageElement) => element.naturalWidth))
    .toBeGreaterThan(100);

  const attachments = pane.getByRole('group', { name: 'Attachments' });
  await attachments.getByText('plan').hover();
  await attachments.getByRole('button', { name: 'Download', exact: true }).click();
  // While the file is missing, the read gives undefined, and a half-written file isn’t equal to
  // the plan. Both count as “not yet”, and polling goes on until all 40,000 bytes are there.
  await expect
    .poll(async () => (await readFile(save).catch(() => undefined))?.equals(plan))
    .toBe(true);
  await attachments.getByText('plan').click();
  const opened = (await viewer.opened()).replace('file://', '');
  expect((await readFile(opened)).equals(plan)).toBe(true);

  await pane.getByRole('button', { name: 'Reply', exact: true }).click();
  await page.getByRole('textbox', { name: 'Message body' }).waitFor();
  await page.keyboard.type('Still true?');
  await button(page, 'Send').click();
  await page.getByText('Mail sent').waitFor();
  const { body } = await loadReceivedMail(desktop, colleagueEmail, 'Re: Dredging');
  expect(body).toContain('Still true?');
  // The quoted mail has to take its picture along, byte for byte, as a data URL. A “cid:”
  // reference would point to an attachment of the imported mail, which the colleague doesn’t have.
  expect(body).toContain(`data:image/png;base64,${picture.toString('base64')}`);

  await pane.getByRole('button', { name: 'Forward', exact: true }).click();
  await page.getByRole('combobox', { name: 'To' }).fill(colleagueEmail);
  await page.keyboard.press('Enter');
  await button(page, 'Send').click();
  // Loading fails until the mail has arrived, and the catch turns that into another round of
  // polling. The list has to have exactly one entry, so the inline picture must not be listed
  // beside plan.pdf.
  await expect
    .poll(() => loadReceivedMail(desktop, colleagueEmail, 'Fw: Dredging').catch(() => undefined))
    .toMatchObject({ attachList: [{ fileName: 'plan.pdf', size: plan.length }] });

  await tab(page, 'Settings').click();
  await button(page, 'Remove').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Remove' }).click();
  await page.getByText('No imported mailboxes').waitFor();
  // Removing the mailbox has to clear the disk too: no entry whose name starts with “pst-” may
  // remain in the data folder.
  expect((await readdir(desktop.dataRoot)).filter((name) => name.startsWith('pst-'))).toEqual([]);
});

it('leaves no file when it is killed during an export, and imports its next export', async () => {
  const directory = join(desktop.home, 'Archives');
  await mkdir(directory);
  const { control } = desktop.service;
  control.receiveMail({
    email: sampleEmail,
    from: { email: 'pilot@port.example' },
    subject: 'Soundings',
    body: '<p>Shoal at the quillwort buoy</p><img src="cid:chart.png">',
    pictureNames: ['chart.png'],
  });
  // The open dialog is answered with a folder here, since an export asks where to write. Before
  // the import it gets a file instead.
  const environment = await scriptFileDialogs(desktop, { open: directory });
  async function showExports(page: Page) {
    await openSettings(page);
    await goToSettingsPage(page, 'Local data', 'Export mail');
  }
  async function startExport(page: Page) {
    await button(page, 'New export').click();
    await button(page, 'Browse…').click();
    await button(page, 'Export').click();
  }

  const killed = await desktop.startSignedIn({ environment });
  await waitForMail(killed.page);
  await showExports(killed.page);
  // Ten minutes for an attachment are far longer than the test runs. The export therefore hangs at
  // the picture of “Soundings” and can be killed while it is surely unfinished. The delay has to
  // be set before the export starts.
  control.delay({ request: '/v1/attachment', milliseconds: 600_000 });
  await startExport(killed.page);
  await killed.page.getByRole('progressbar', { name: 'Exporting' }).waitFor();
  await killed.application.kill();
  // The unfinished export lies under a name ending in “.partial”, and there is no other file
  // beside it.
  expect(await readdir(directory)).toEqual([expect.stringMatching(/\.partial$/)]);

  // Without this reset, the second export would wait for the same delayed attachment.
  control.reset({});
  const page = await desktop.start({ environment }).page('index');
  // The new start has to remove the partial file by itself, before anything is clicked.
  await expect.poll(() => readdir(directory)).toEqual([]);
  await showExports(page);
  await page.getByText('The application closed before the export finished.').waitFor();
  await startExport(page);
  await page.getByText(/\d+ mails exported/).waitFor();

  // The application chooses the name of the export, so it is read from the folder, where the
  // finished file is the only entry.
  const [file = ''] = await readdir(directory);
  // The result isn’t needed this time. The application is already running with its environment,
  // and only the answer to its next open dialog changes, from the folder to the exported file.
  await scriptFileDialogs(desktop, { open: join(directory, file) });
  await importChosenFile(page);
  await button(page, 'Open').click();
  await page.getByRole('textbox', { name: /^Search “Mail archive/ }).fill('quillwort');
  await page.getByRole('region', { name: 'Search results' }).getByText('Soundings').click();
  const image = page
    .getByRole('region', { name: 'Reading pane' })
    .frameLocator('iframe')
    .locator('img');
  await expect
    .poll(() => image.evaluate((element: HTMLImageElement) => element.naturalWidth))
    .toBeGreaterThan(100);
});
