/*
 * Checks how pictures travel between mails, the editor and the system clipboard, in a real window
 * against the test service. The first test calls the clipboard bridge directly; the others paste,
 * cut, quote and copy as a user does. Pictures have three forms here: a signed URL for display in
 * the editor, a data URL on the clipboard, and a stored URL in sent mail. The checks make sure
 * that each place gets its own form. The last two tests share the helpers that open a prepared
 * mail and read the sent one back from the colleague's mailbox.
 */
import { colleagueEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it, vi } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';
import { inboxRows } from './support/mainWindow.ts';
import { until } from './support/startApplication.ts';

const clara = 'clara.whitfield@northmere.example';
const desktop = setUpTestDesktop();

/** The page's end of the bridge, as its scripts see it. */
declare const NorVo: {
  invoke(namespace: string, method: string, args: unknown[]): Promise<unknown>;
};

it('copies an attachment image to the system clipboard, unless the user has copied since', async () => {
  const { page } = await desktop.startSignedIn();
  // The function runs inside the page and can't see the test's variables, and `evaluate` passes on
  // just one argument, so all three values travel in one object.
  const call = (namespace: string, method: string, ...args: unknown[]) =>
    page.evaluate((it) => NorVo.invoke(it.namespace, it.method, it.args), {
      namespace,
      method,
      args,
    });
  // Only a focused window may use the clipboard, and this one is just being shown.
  const readClipboard = (type: string) =>
    vi.waitFor(() =>
      page.evaluate(
        async (wanted) => (await (await navigator.clipboard.read())[0]?.getType(wanted))?.text(),
        type,
      ),
    );

  // The answer is turned into JSON text, so that the session id and the signed link can be found
  // by pattern wherever they sit in it.
  const load = (apiKey: string, param: object) =>
    call('requestClient', 'request', { accountId: clara, apiKey, param }).then(JSON.stringify);
  const query = '{"keyword":"berth times fall"}';
  const found = await load('MailQueryMailList', { query, offset: 0, length: 1 });
  const sessionId = /"sessionId":"([^"]+)"/.exec(found)?.[1];
  const session = await load('MailLoadSession', { sessionId });
  // The main process has signed it.
  const [path = ''] = /(?<=\/attachment\/downloadex\?)[^"\\]*signature=[\w-]+/.exec(session) ?? [];
  // The editor's links name their account in an extra parameter. It goes in front of the signed
  // query, whose `&amp;` from the mail's HTML has to become a plain `&` again.
  const account = `__corvane_editor=v1.${encodeURIComponent(clara)}`;
  const signed = `/attachment/downloadex?${account}&${path.replaceAll('&amp;', '&')}`;
  const url = new URL(signed, desktop.service.url).href;
  // Cuts off the signature and whatever follows it. The same address without it must be refused,
  // which shows that the signature is what grants access to the picture.
  const unsigned = url.replace(/&signature=.*/, '');
  expect(await call('editorClipboard', 'readImage', unsigned)).toMatchObject({ isErr: true });

  // `begin` marks the start of a copy, and its token goes to `write` at the end. Loading the
  // picture takes place in between, which leaves time for the user to copy something else.
  const token = await call('editorClipboard', 'begin');
  const image = (await call('editorClipboard', 'readImage', url)) as { value: string };
  expect(image.value).toMatch(/^data:image\/png;base64,/);
  const written = await call(
    'editorClipboard',
    'write',
    token,
    `<img src="${image.value}">`,
    'Harbour',
  );
  expect(written).toMatchObject({ isErr: false });
  expect(await readClipboard('text/html')).toContain(image.value);

  // Here the page writes to the clipboard after `begin`, so the token is out of date when `write`
  // gets it. The outcome comes back as a code under `value`, and the user's newer text stays on
  // the clipboard.
  const overtaken = await call('editorClipboard', 'begin');
  const copy = () => page.evaluate(() => navigator.clipboard.writeText('copied meanwhile'));
  // `writeText` rejects while the window has no focus, so it is tried again until it succeeds.
  await vi.waitFor(copy);
  expect(await call('editorClipboard', 'write', overtaken, '<b>late</b>', 'late')).toMatchObject({
    value: { code: 'EDITOR_COPY_SUPERSEDED' },
  });
  expect(await readClipboard('text/plain')).toBe('copied meanwhile');
});

it('uploads a picture pasted into a mail, and cuts it to the system clipboard as data', async () => {
  const { page } = await desktop.startSignedIn();
  await page.getByRole('button', { name: 'New mail' }).first().click();
  const body = page.getByRole('textbox', { name: 'Message body' });
  await body.click({ position: { x: 40, y: 20 } });
  await page.evaluate(async () => {
    // The picture is drawn in the page, as 120 by 80 pixels, and `convertToBlob` produces PNG
    // unless told otherwise, which matches the type given to the clipboard item.
    const canvas = new OffscreenCanvas(120, 80);
    canvas.getContext('2d')?.fillRect(0, 0, 120, 80);
    const png = await canvas.convertToBlob();
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': png })]);
  });
  await page.keyboard.press('Control+V');

  const uploaded = body.locator('img[src*="/attachment/downloadex"]');
  // Finding the element shows only that the source has changed to a server address. `decode`
  // rejects when the picture can't be loaded, so this also proves that the address delivers an
  // image.
  await uploaded.evaluate((image: HTMLImageElement) => image.decode());
  await page.keyboard.press('Control+A');
  await page.keyboard.press('Control+X');
  // The picture leaves the editor with the cut, so waiting for this keeps the next step from
  // reading the clipboard as it was before.
  await uploaded.waitFor({ state: 'detached' });

  const html = await page.evaluate(async () =>
    (await (await navigator.clipboard.read())[0]?.getType('text/html'))?.text(),
  );
  // Other programs have no access to the mail service, so the clipboard must hold the picture
  // itself and no link to it.
  expect(html).toContain('src="data:image/png;base64,');
  expect(html).not.toContain('/attachment/downloadex');
});

/** Its text also names a picture of another mail. */
async function openMailWithPicture() {
  const { control } = desktop.service;
  const contract = { email: clara, from: { email: 'ann@hollin.example' }, subject: 'Contract' };
  // This mail exists for its attachment: the return value goes into the `foreign` link, which
  // therefore points to a picture outside the mail that shows it.
  const m = control.receiveMail({ ...contract, fileNames: ['contract.png'] });
  const foreign = `/attachment/downloadex?${new URLSearchParams({ n: 'a.png', e: clara, m, f: '1' })}`;
  // The body holds two pictures: one attached to this mail and referred to by `cid:`, and the
  // foreign one. Both mails arrive before the sign-in, so they are in the inbox from the start.
  control.receiveMail({
    email: clara,
    from: { email: colleagueEmail, name: 'Jonas' },
    subject: 'Depth chart',
    body: `<p>As measured: <img src="cid:depths.png" alt="Depths"><img src="${foreign}"></p>`,
    pictureNames: ['depths.png'],
  });
  const { page } = await desktop.startSignedIn();
  await inboxRows(page).getByText('Depth chart', { exact: true }).click();
  const pane = page.getByRole('region', { name: 'Reading pane' });
  await pane.frameLocator('iframe').getByText('As measured').waitFor();
  return { page, pane, body: page.getByRole('textbox', { name: 'Message body' }) };
}

/**
 * Sends the open draft, loads it as the colleague received it and returns its HTML. The count
 * takes in just the sources that begin with `/attachment/`, so `cid:` and data URLs don't add to
 * it. Without a match `match` returns null, which fails the length check.
 */
async function sendToColleague(page: Page, subject: string, { pictures = 1 } = {}) {
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.getByText('Mail sent').waitFor();
  const { body = '' } = await loadReceivedMail(desktop, colleagueEmail, subject);
  expect(body.match(/src="\/attachment\//g)).toHaveLength(pictures);
  return body;
}

it('shows the picture of a quoted mail, and sends its stored URL', async () => {
  const { page, pane, body } = await openMailWithPicture();
  await pane.getByRole('button', { name: 'Reply', exact: true }).first().click();
  await body.waitFor();
  await page.keyboard.type('Deep enough.');
  await page.getByRole('button', { name: 'Show quoted text' }).click();
  await body.getByAltText('Depths').evaluate((image: HTMLImageElement) => image.decode());

  const sent = await sendToColleague(page, 'Re: Depth chart');
  // The `s` flag lets the dots run across line breaks, so one pattern checks the order: the typed
  // reply, then the quoted text, then a picture with a stored source.
  expect(sent).toMatch(/Deep enough\..*As measured.*<img[^>]* src="(?:\/attachment\/|cid:)/s);
  // The account parameter serves the sender's own editor and must not reach the recipient.
  expect(sent).not.toContain('__corvane_editor');
});

it('keeps a picture that is copied from the reading pane into a reply', async () => {
  const { page, pane, body } = await openMailWithPicture();
  // The click puts the focus into the frame; the copy shortcut below acts on the focused document,
  // and the selection is made in this one.
  await pane
    .frameLocator('iframe')
    .getByText('As measured')
    .click({ position: { x: 5, y: 5 } });
  await pane.locator('iframe').evaluate((frame: HTMLIFrameElement) => {
    const doc = frame.contentDocument;
    doc?.getSelection()?.selectAllChildren(doc.body);
  });
  await page.keyboard.press('Control+C');
  // The copy may finish after the key press returns. Pasting before HTML is on the clipboard would
  // lose the picture, so the reply isn't opened until then.
  await until('the copy', () =>
    page.evaluate(
      async () => (await navigator.clipboard.read())[0]?.types.includes('text/html') || undefined,
    ),
  );
  await pane.getByRole('button', { name: 'Reply', exact: true }).first().click();
  await body.waitFor();
  await page.keyboard.press('Control+V');
  await body.getByText('As measured').waitFor();
  // The pasted picture must load in the editor from a server address before the mail is sent.
  await body
    .locator('img[src*="/attachment/downloadex"]')
    .evaluate((image: HTMLImageElement) => image.decode());
  // The quote has the same picture.
  await sendToColleague(page, 'Re: Depth chart', { pictures: 2 });
});
