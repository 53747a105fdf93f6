/*
 * Renders mails in a real browser and checks both what the page shows and which calls reached the
 * test backend. `renderMail` sets up the mail, `showWith` changes its data afterwards, and
 * `backend.handle` replaces a reply, which lets a test hold back or fail a download. The last test
 * calls the file name functions directly.
 */
import { err, ok, serializeResult } from 'corvane-err-utils';
import { connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { waitFor } from '../../list/testing/renderMailTab.tsx';
import { button, menuItem, renderMail } from '../testing/renderMail.tsx';
import { getMailFileName, getPackageFileName, toPlainFileName } from './fileNames.ts';

/**
 * The name becomes a pattern that may match anywhere in the button's name, so a file name alone
 * finds a card that also shows a size.
 */
const card = (name: string) =>
  page.getByRole('group', { name: 'Attachments' }).getByRole('button', { name: new RegExp(name) });

// Two files are the fewest that offer a package. The colon and the slash of the subject each
// become an underscore, hence "Re_ a_b.zip".
it('packs all attachments and saves them under a safe name', async () => {
  const { backend } = await renderMail({
    subject: 'Re: a/b',
    fileNames: ['plan.txt', 'chart.png'],
  });
  await waitFor(() => document.body.textContent).toContain('No viruses found');
  await button('Download all').click();
  await waitFor(() => document.body.textContent).toContain('Re_ a_b.zip');
  expect(backend.callsOf('downloadFile.downloadAttachment')).toEqual([
    [sampleEmail, expect.stringContaining('t=package'), 'Re_ a_b.zip', expect.any(String)],
  ]);
});

// The count of 3 includes the large file, yet the package is still downloaded, once, and the
// notice names what it lacks.
it('names the large attachments that the package leaves out', async () => {
  const { backend, showWith } = await renderMail({ fileNames: ['plan.txt', 'chart.png'] });
  const downloadUrl = 'https://files.example/b.iso';
  showWith({ bigAttachList: [{ fileName: 'b.iso', size: 2 ** 30, downloadUrl }] });
  await waitFor(() => document.body.textContent).toContain('3 attachments');
  await button('Download all').click();
  await expect.element(page.getByText(/aren't included.*: b\.iso$/)).toBeVisible();
  expect(backend.callsOf('downloadFile.downloadAttachment')).toHaveLength(1);
});

// The name reaches the backend without its directories, because the cleaned name is put into the
// attachment before its URL is made.
it('opens a document in its program', async () => {
  const { backend } = await renderMail({ fileNames: ['../../plan.txt'] });
  await button('More attachment actions').click();
  await menuItem('Download and open').last().click();
  await waitFor(() => backend.callsOf('preview.previewLocalFile')).toEqual([
    [sampleEmail, expect.stringMatching(/name=plan\.txt&/)],
  ]);

  await card('plan.txt').click();
  await waitFor(() => page.getByRole('dialog').query()?.textContent).toContain('plan');
});

// The promise keeps the download open until the test has pressed a key, which is what marks the
// user as having gone on.
it('offers a slow document to a user who has gone on, instead of opening it over their work', async () => {
  const { backend } = await renderMail({ fileNames: ['plan.txt'] });
  const downloaded = Promise.withResolvers<unknown>();
  backend.handle('preview.prepareLocalFile', () => downloaded.promise);
  await button('More attachment actions').click();
  await menuItem('Download and open').last().click();
  await waitFor(() => backend.callsOf('preview.prepareLocalFile')).toHaveLength(1);
  // The key must come before the download ends; otherwise the document would open by itself and
  // there would be no button to click.
  await userEvent.keyboard('x');
  downloaded.resolve(serializeResult(ok()));
  const failure = serializeResult(err({ code: 'noProgram', reason: 'No program opened it.' }));
  // Opening fails only now, after the download has succeeded, so the test also shows that the
  // offer goes away on failure and an error takes its place.
  backend.handle('preview.previewLocalFile', () => failure);
  await button('Open').click();
  await waitFor(() => backend.callsOf('preview.previewLocalFile')).toHaveLength(1);
  await expect.element(button('Open')).not.toBeInTheDocument();
  await expect.element(page.getByText(/attachment couldn't be opened/)).toBeVisible();
});

// Requests overlap and end out of order here: the third fails, the first opens the document, and
// the second then ends without opening it again.
it('opens a slow document once, however often it is asked for', async () => {
  const { backend } = await renderMail({ fileNames: ['plan.txt'] });
  const downloads = Array.from({ length: 4 }, () => Promise.withResolvers<unknown>());
  const countCalls = (name: 'prepareLocalFile' | 'previewLocalFile') =>
    backend.callsOf(`preview.${name}`).length;
  // A call is already counted when its handler runs, so the first call gets `downloads[0]`.
  backend.handle(
    'preview.prepareLocalFile',
    () => downloads[countCalls('prepareLocalFile') - 1]?.promise,
  );
  async function open() {
    const count = countCalls('prepareLocalFile');
    await button('More attachment actions').click();
    await menuItem('Download and open').last().click();
    // Waiting for the backend to receive the request keeps requests and promises in step; the next
    // `open` relies on this count.
    await waitFor(() => countCalls('prepareLocalFile')).toBe(count + 1);
  }
  await open();
  await open();
  await open();
  // Index 2 is the third request. Its failure is reported while the first two still run, and
  // mustn't cancel them.
  downloads[2]?.resolve(serializeResult(err({ code: 'lost', reason: 'No connection.' })));
  await expect.element(page.getByText(/attachment couldn't be opened/)).toBeVisible();
  // The second download may take as long again.
  downloads[0]?.resolve(serializeResult(ok()));
  await waitFor(() => countCalls('previewLocalFile')).toBe(1);
  await userEvent.keyboard('x');
  downloads[1]?.resolve(serializeResult(ok()));
  // The fourth request meets a key press before its download ends, so it leads to an offer and not
  // to an opened document.
  await open();
  await userEvent.keyboard('x');
  downloads[3]?.resolve(serializeResult(ok()));
  await expect.element(button('Open')).toBeVisible();
  // From here on downloads end at once. The fifth request therefore opens the document, the second
  // opening in all, and the offer left by the fourth must disappear.
  backend.handle('preview.prepareLocalFile', () => serializeResult(ok()));
  await open();
  await waitFor(() => countCalls('previewLocalFile')).toBe(2);
  await expect.element(button('Open')).not.toBeInTheDocument();
});

// The policy is set before the mail is rendered, on the same backend that `renderMail` is then
// given.
it('neither downloads nor previews what the organisation denies', async () => {
  const backend = await connectTestBackend();
  await backend.control.setPolicy({
    email: sampleEmail,
    deniedAccess: ['DENY_ATTACHMENT_PREVIEW', 'DENY_MAIL_AND_ATTACHMENT_DOWNLOAD_AND_SHARE'],
  });
  await renderMail({ fileNames: ['chart.png', 'plan.txt'] }, { backend });
  // The tooltip is set only for a denial, so waiting for it makes sure that the policy has arrived
  // before the other checks.
  await waitFor(() => button('Download all').query()?.getAttribute('title')).toBeTruthy();
  expect(button('Download all').element()).toBeDisabled();
  expect(button('Download').first().element()).toBeDisabled();
  // Covers two things at once: no card can be dragged, and chart.png shows its type icon and not a
  // thumbnail loaded by attachment ID.
  expect(document.querySelector('[draggable="true"], img[src*="attachmentId"]')).toBeNull();
});

// The button stays clickable in spam, but a warning stands in for the operation, so no download
// call may arrive.
it('prompts instead of downloading from spam', async () => {
  const { backend } = await renderMail({ folderId: '3', fileNames: ['a.txt', 'b.txt'] });
  await button('Download all').click();
  await waitFor(() => document.body.textContent).toContain(
    "Attachments of spam can't be downloaded",
  );
  expect(backend.callsOf('downloadFile.downloadAttachment')).toEqual([]);
});

// The list counts 3 attachments, but only ordinary ones count towards the two that a package
// needs.
it('offers no package for one ordinary and two large attachments', async () => {
  const { showWith } = await renderMail({ fileNames: ['a.txt'] });
  const big = (fileName: string) => ({
    fileName,
    size: 2 ** 30,
    downloadUrl: `https://files.example/${fileName}`,
  });
  showWith({ bigAttachList: [big('b.iso'), big('c.iso')] });
  await waitFor(() => document.body.textContent).toContain('3 attachments');
  expect(button('Download all').query()).toBeNull();
});

// The click has to wait for the label, since the card loses its handler only once the expiry is
// known.
it('marks a large attachment whose link has expired, and offers no download', async () => {
  const { backend, showWith } = await renderMail({ fileNames: ['a.txt'] });
  const downloadUrl = `${backend.serviceUrl}/attachment/gdown?itemid=gone`;
  showWith({ bigAttachList: [{ fileName: 'old.iso', size: 2 ** 30, downloadUrl }] });
  await waitFor(() => card('old.iso').query()?.textContent).toContain('Expired');
  await card('old.iso').click();
  expect(backend.callsOf('downloadFile.downloadAttachment')).toEqual([]);
});

// "Offer 12/2026.pdf" keeps its first part, so not every slash is taken for a directory. Names of
// which nothing is left become "attachment".
it('derives safe file names', () => {
  const received = ['..\\..\\a.txt', '/', '..', 'a:b.txt', 'Offer 12/2026.pdf'];
  expect(received.map(toPlainFileName)).toEqual([
    'a.txt',
    'attachment',
    'attachment',
    'a_b.txt',
    'Offer 12_2026.pdf',
  ]);
  // "..." consists of trailing dots only, all of which are removed, so the underscore stands in
  // for the name.
  expect(['Invoice 12/2025', 'Re: Berth?', '...'].map(getMailFileName)).toEqual([
    'Invoice 12_2025.eml',
    'Re_ Berth_.eml',
    '_.eml',
  ]);
  // Without a subject the date names the file. Month 0 is January, the colons of the time become
  // underscores, and the pattern leaves the offset open because it depends on the machine's time
  // zone.
  expect(getPackageFileName('', new Date(2026, 0, 5, 9, 30))).toMatch(
    /^Mon Jan 05 2026 09_30_00 GMT[+-]\d{4}\.zip$/,
  );
});
