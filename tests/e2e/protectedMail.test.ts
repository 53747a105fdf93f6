/*
 * Sends an end-to-end encrypted mail between two running applications, Clara’s and Jonas’s, which
 * share one local service, and searches the disks for its contents. Both profiles and the service
 * keep their files below desktop.home, so one call of findFilesWith covers them together. The
 * order matters: the search has to come before the downloads, which write readable copies into the
 * same folder. At the end the mail is forwarded without encryption, and then the attachment has to
 * turn up readable on the service.
 */
import { createHash, randomBytes } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { colleagueEmail, seedSignedInProfile } from 'corvane-testing/node';
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { drawBars } from '../../dev-service/sample/drawPicture.ts';
import { scriptDialogs } from './desktop/support.ts';
import { setUpTestDesktop } from './support/desktop.ts';
import { inboxRows, tab } from './support/mainWindow.ts';
import { until } from './support/startApplication.ts';

const desktop = setUpTestDesktop();

const subject = 'The new contract';
const composePage = (page: Page) => page.getByRole('region', { name: 'New mail', exact: true });
const bodyEditor = (page: Page) => composePage(page).getByRole('textbox', { name: 'Message body' });
const readingPane = (page: Page) => page.getByRole('region', { name: 'Reading pane' });
/**
 * Comparing digests keeps a failure readable: it prints two short hex strings instead of 300,000
 * bytes.
 */
const digest = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');

/** Every file below a folder in which one of the texts stands as it is. */
async function findFilesWith(folder: string, texts: readonly (string | Buffer)[]) {
  // The listing covers the whole tree at once, so an entry’s folder has to be taken from
  // parentPath and not from the argument.
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const found: string[] = [];
  for (const entry of entries) {
    if (!entry.isFile()) continue;
    const path = join(entry.parentPath, entry.name);
    // The browser and the databases replace files all the time.
    const content = await readFile(path).catch(() => Buffer.alloc(0));
    // A file that vanished or can’t be read is an empty buffer by now and matches none of the
    // texts. Strings are searched for as their UTF-8 bytes, buffers byte for byte.
    if (texts.some((text) => content.includes(text))) found.push(path);
  }
  return found;
}

/**
 * Builds the clipboard inside the page, since a File can’t be handed over from Node. The arguments
 * of evaluate are serialised, so the bytes travel as a plain array of numbers and become a
 * Uint8Array again on the other side.
 */
function pasteFile(target: Locator, name: string, type: string, content: Uint8Array) {
  return target.evaluate(
    (element, file) => {
      const clipboardData = new DataTransfer();
      clipboardData.items.add(new File([new Uint8Array(file.bytes)], file.name, file));
      // A paste handler on an ancestor sees the event only if it bubbles, and can hold back the
      // default action only if it is cancelable.
      const init = { clipboardData, bubbles: true, cancelable: true };
      element.dispatchEvent(new ClipboardEvent('paste', init));
    },
    { name, type, bytes: [...content] },
  );
}

async function send(page: Page) {
  await composePage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Mail sent').waitFor();
}

it('carries an encrypted mail to a colleague and his reply back, and leaves no text on any disk', async () => {
  const text = 'The harbour lease ends in May';
  const answer = 'Then we ask for a longer one';
  const picture = drawBars([0.4, 0.9, 0.6]);
  // The readable heading gives the disk search something to look for, and the random rest makes
  // the digest of the downloaded file specific to this run.
  const plan = Buffer.concat([Buffer.from('Layout of the north pier'), randomBytes(300_000)]);
  // The middle of the picture, as it is and as its two neighbours in Base64 would show it.
  const middle = picture.subarray(99, 159);
  const secrets = [text, answer, 'Layout of the north pier', middle, middle.toString('base64')];

  const { page: clara } = await desktop.startSignedIn();
  await inboxRows(clara).first().waitFor();
  await clara.getByRole('button', { name: 'New mail' }).first().click();
  await bodyEditor(clara).waitFor();
  await clara.keyboard.type(`${colleagueEmail};`);
  await composePage(clara).getByRole('textbox', { name: 'Subject' }).fill(subject);
  await composePage(clara).getByRole('button', { name: 'Options' }).click();
  await clara.getByRole('checkbox', { name: 'End-to-end encryption' }).check();
  await clara.keyboard.press('Escape');
  await bodyEditor(clara).click({ position: { x: 40, y: 20 } });
  await clara.keyboard.type(text);
  await pasteFile(bodyEditor(clara), 'chart.png', 'image/png', picture);
  await bodyEditor(clara).locator('img').waitFor();
  await pasteFile(bodyEditor(clara), 'plan.bin', 'application/octet-stream', plan);
  // The mail is sent only once the page’s hash names a draft, so the disk search below also covers
  // what was kept while the mail was being written.
  await clara.waitForFunction(() => location.hash.includes('draftMailId'));
  await send(clara);

  // Jonas’s home lies inside desktop.home, which brings his profile into the same search as
  // Clara’s.
  const home = join(desktop.home, 'jonas');
  const dialogs = await scriptDialogs(desktop);
  await seedSignedInProfile(desktop.service, join(home, '.config/corvane-desktop-local'), [
    colleagueEmail,
  ]);
  const { environment } = dialogs;
  const jonas = await desktop.start({ home, environment }).page('index');
  await inboxRows(jonas).getByText(subject, { exact: true }).click();
  const body = readingPane(jonas).frameLocator('iframe');
  await body.getByText(text).waitFor();
  await readingPane(jonas).getByText('End-to-end encrypted').waitFor();
  // A picture that hasn’t been decoded has a naturalWidth of 0. That gives undefined here, which
  // means “not yet”, and the question is asked again.
  await until('the picture', () =>
    body
      .locator('img')
      .evaluate((image: HTMLImageElement) => image.naturalWidth > 100 || undefined),
  );

  await readingPane(jonas).getByRole('button', { name: 'Reply', exact: true }).first().click();
  // Nobody ticks the encryption option for the reply: the group has to be there by itself because
  // the mail being answered is encrypted.
  await composePage(jonas).getByRole('group', { name: 'End-to-end encryption' }).waitFor();
  await bodyEditor(jonas).waitFor();
  await jonas.keyboard.type(answer);
  await send(jonas);
  await tab(clara, 'Mail').click();
  await inboxRows(clara).getByText(`Re: ${subject}`).click();
  await readingPane(clara).frameLocator('iframe').getByText(answer).waitFor();
  // By now both mails have been written, sent and read, with both applications still running. This
  // can’t move further down, because saved.bin and saved.eml are written below desktop.home in
  // readable form.
  expect(await findFilesWith(desktop.home, secrets)).toEqual([]);
  // The subject isn't encrypted, so it shows that the search looks where mail is.
  expect((await findFilesWith(desktop.home, [subject])).join()).toMatch(/service.*mail\.db/);

  const saved = join(desktop.home, 'saved.bin');
  // The answer to the save dialog has to be in place before the click that opens the dialog.
  await dialogs.press(saved);
  await tab(jonas, 'Mail').click();
  // The locator finds the button that carries the file name and steps up to its parent, so that
  // the Download button is looked for beside this attachment and not in the whole pane.
  const card = readingPane(jonas)
    .getByRole('group', { name: 'Attachments' })
    .getByRole('button', { name: /plan/ })
    .locator('..');
  await card.hover();
  await card.getByRole('button', { name: 'Download', exact: true }).click();
  const content = await until('the attachment', () => readFile(saved).catch(() => undefined));
  expect(digest(content)).toBe(digest(plan));

  // So is the mail itself: the service has only what nobody else can read.
  const savedMail = join(desktop.home, 'saved.eml');
  await dialogs.press(savedMail);
  await readingPane(jonas).getByRole('button', { name: 'More', exact: true }).first().click();
  await jonas.getByRole('menuitem', { name: 'Save as .eml' }).click();
  await jonas.getByRole('button', { name: 'Save', exact: true }).click();
  const mail = await until('the mail', () => readFile(savedMail, 'utf8').catch(() => undefined));
  // Quoted-printable breaks long lines with a “=” at the end. Taking these breaks out joins “The
  // harbour le=” and “ase ends in May” again, so the text is found wherever the line was broken.
  expect(mail.replace(/=\r?\n/g, '')).toContain(text);

  // Sent on without encryption, the file is one that everybody can read.
  await readingPane(jonas).getByRole('button', { name: 'Forward', exact: true }).last().click();
  await bodyEditor(jonas).waitFor();
  await jonas.keyboard.type('someone@elsewhere.example;');
  // Encryption is turned off in two steps: this button asks, and the next one confirms.
  await composePage(jonas).getByRole('button', { name: 'Turn off', exact: true }).click();
  await jonas.getByRole('button', { name: 'Turn off encryption' }).click();
  await send(jonas);
  // The notice about the reply can still be there, so this one says nothing yet.
  await until('the readable file', async () => {
    // Only the service’s folder is searched, because saved.bin beside it starts with the same
    // heading and would match at once.
    const found = await findFilesWith(join(desktop.home, 'service'), ['Layout of the north pier']);
    return found.length > 0 || undefined;
  });
});
