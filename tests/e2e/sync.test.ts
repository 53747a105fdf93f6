/*
 * Checks that the client follows the service while it is connected, and works from its own disk
 * while it is not. The first test changes data at the service and waits for the window or the
 * page's events to show it. The other two run the client twice on the same data: the first run
 * fetches a mail, then the client and the service stop, and the second run has to manage with what
 * was stored. Where a test needs an answer in detail, it calls the client through the page's
 * bridge.
 */
import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { connectTestClient, sampleEmail as email, unwrap } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { setUpTestDesktop, watchBrowser } from './support/desktop.ts';
import { inboxRows } from './support/mainWindow.ts';

const desktop = setUpTestDesktop();
const from = { name: 'Ada Lindqvist', email: 'ada@harbour.example' };

/** The page's end of the bridge, as its scripts see it. */
declare const NorVo: {
  invoke(namespace: string, method: string, args: unknown[]): Promise<unknown>;
  on(namespace: string, eventName: string, listener: (...args: unknown[]) => void): void;
};

function request(page: Page, apiKey: string, param: object) {
  return page.evaluate((call) => NorVo.invoke('requestClient', 'request', [call]), {
    accountId: email,
    apiKey,
    param,
  });
}

/**
 * Returns 0 for a picture that does not load: decode() rejects then, allSettled() swallows this,
 * and the natural width of a broken image is 0.
 */
function widthOfImage(page: Page, src: string): Promise<number> {
  return page.evaluate(async (src) => {
    const image = Object.assign(new Image(), { src });
    await Promise.allSettled([image.decode()]);
    return image.naturalWidth;
  }, src);
}

it('shows changes made at the service, also after the push connection was cut', async () => {
  const { page } = await desktop.startSignedIn();
  await inboxRows(page).first().waitFor();
  // The handle keeps the array in the page, where the listener goes on filling it. It must listen
  // before the folder is renamed, or the event would be missed.
  const events = await page.evaluateHandle(() => {
    const received: string[] = [];
    NorVo.on(
      'mainToRendererEventDispatcher',
      'MainToRendererPushEventDispatcherEventName',
      (_push, event) => received.push(JSON.stringify(event)),
    );
    return received;
  });
  const { control } = desktop.service;

  control.receiveMail({ email, from, subject: 'Berth 7 is free' });
  await inboxRows(page).filter({ hasText: 'Berth 7 is free' }).waitFor();

  // A second client of the same account renames the folder, so the change does not come from the
  // window under test.
  const otherDevice = connectTestClient(desktop.service, email);
  unwrap(
    await otherDevice.client.request('NavigateRenameFolder', { folderId: '101', name: 'Tenders' }),
  );
  otherDevice.dispose();
  await expect.poll(async () => (await events.jsonValue()).join()).toContain('"name":"Tenders"');

  // The mail comes after the cut, so the client has to recover by itself to show it.
  control.dropPush({ email });
  control.forceFullSync({ email });
  control.receiveMail({ email, from, subject: 'Sent while the line was down' });
  await inboxRows(page).filter({ hasText: 'Sent while the line was down' }).waitFor();
});

it('lists, opens and searches cached mail after being killed and started without the service', async () => {
  const { application: first, page: online } = await desktop.startSignedIn();
  await inboxRows(online).first().waitFor();
  // The text has an English word to search for and a Chinese one, 财务, which stands in a sentence
  // without spaces.
  const body = '<p>The bathymetrist arrives on Friday. 请查收财务报告。</p>';
  const mailId = desktop.service.control.receiveMail({ email, from, subject: 'Silt survey', body });
  await inboxRows(online).filter({ hasText: 'Silt survey' }).waitFor();
  // Loads the body while the service still runs, as the second run has to find it on the disk.
  await request(online, 'MailLoadMail', { mailId });
  // Unlike quit(), this leaves no time to finish writing, so the mail must be stored already.
  await first.kill();
  await desktop.stopService();

  const page = await desktop.start().page('index');
  await inboxRows(page).filter({ hasText: 'Silt survey' }).waitFor();
  expect(await request(page, 'MailLoadMail', { mailId })).toMatchObject({
    value: { data: { body } },
  });
  for (const keyword of ['bathymetrist', '财务']) {
    const query = { query: JSON.stringify({ keyword }), offset: 0, length: 20 };
    // Polls because the search may find the mail a little later than the list shows it. The list
    // of results must have exactly this one mail, and its source must be local.
    await expect
      .poll(() => request(page, 'MailQueryMailList', query))
      .toMatchObject({
        value: { dataList: [{ mailId }], mailSearchResultMeta: { source: 'local' } },
      });
  }
});

it('shows the picture and opens the attachment of a cached mail without the service', async () => {
  const { environment, opened } = await watchBrowser(desktop);
  const mailId = desktop.service.control.receiveMail({
    email,
    from,
    subject: 'Depth chart',
    body: '<p>As measured: <img src="cid:depths.png" alt="Depths"></p>',
    fileNames: ['soundings.txt'],
    pictureNames: ['depths.png'],
  });
  // In this mail, the text file is attachment 1 and the picture, further below, is 2.
  const query = new URLSearchParams({ mailId, attachmentId: '1', name: 'soundings.txt' });
  const openAttachment = (page: Page) =>
    page.evaluate(
      (args) => NorVo.invoke('preview', 'previewLocalFile', args),
      [email, `corvane-desktop-mail-attachment://downloadattachment?${query}`],
    );
  // Returns an empty list while the folder does not exist yet, so that polling goes on. Latin-1
  // gives one character per byte, which keeps the letters PNG in a picture's header readable.
  async function readStoredFiles() {
    const paths = await readdir(desktop.dataRoot, { recursive: true }).catch(() => []);
    const stored = paths.filter((path) => path.includes('resource-content/content/'));
    return Promise.all(stored.map((path) => readFile(join(desktop.dataRoot, path), 'latin1')));
  }

  const { application: first, page: online } = await desktop.startSignedIn({ environment });
  await inboxRows(online).filter({ hasText: 'Depth chart' }).waitFor();
  const file = new URLSearchParams({ e: email, m: mailId, f: '2', n: 'depths.png' });
  // Others could have written such a URL into a text. The client signs those of pictures that belong there.
  const editorImage = `${desktop.service.url}/attachment/download?__corvane_editor=v1.${encodeURIComponent(email)}&${file}`;
  // A width of 0 means that the client did not deliver the picture for this unsigned URL.
  expect(await widthOfImage(online, editorImage)).toBe(0);
  expect(await openAttachment(online)).toMatchObject({ isErr: false });
  // It is the newest mail, so its picture is the first that the background work stores.
  await expect
    .poll(readStoredFiles)
    .toEqual(expect.arrayContaining(['soundings.txt', expect.stringContaining('PNG')]));
  // Both files are on the disk by now, which the second run depends on.
  await first.quit();
  await desktop.stopService();
  // Removes what the first opening left, so that the last check cannot pass because of it.
  await rm(join(desktop.home, 'opened'));

  const page = await desktop.start({ environment }).page('index');
  await inboxRows(page).filter({ hasText: 'Depth chart' }).click();
  const picture = page.frameLocator('iframe').getByAltText('Depths');
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBe(480);
  expect(await openAttachment(page)).toMatchObject({ isErr: false });
  // The test file's content is its own name, as in the stored files above.
  expect(await readFile(await opened(), 'utf8')).toBe('soundings.txt');
});
