/*
 * Drives the compose page in a real browser against a test backend, to check how attachments get
 * in, fail, and are sent. Files arrive through synthetic drag, paste and file-choice events.
 * Dragged mails travel differently: the test puts them into a shared accessor and then drops an
 * empty DataTransfer. Results are read from the page, from the composer's value, or from the mail
 * that the backend received, mostly by polling, since uploads finish in their own time.
 */
import { MailAttachmentType } from 'corvane-core-sdk';
import { colleagueEmail, connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import { chooseFile } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import {
  useAttachmentDragDataAccessor as getAttachmentDrags,
  useMailDragDataAccessor as getMailDrags,
} from '#web/modules/mail/index.ts';
import {
  bodyEditor,
  button,
  composePage,
  dialog,
  findMails,
  findReceived,
  folders,
  jonas,
  poll,
  sendButton,
  startWriting,
} from '../testing/composeWindow.ts';

/**
 * Matches the role and label that the attachment list gives each item. The match is exact, so that
 * one file name inside another does not count.
 */
const card = (name: string) => composePage().getByRole('group', { name, exact: true });

/**
 * Returns the event so that a test can read defaultPrevented. It must be cancelable, or
 * preventDefault would have no effect on it.
 */
function fire(target: Element, type: string, dataTransfer: DataTransfer) {
  const event = new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true });
  target.dispatchEvent(event);
  return event;
}

function transferOf(...files: File[]) {
  const transfer = new DataTransfer();
  for (const file of files) transfer.items.add(file);
  return transfer;
}

/**
 * Plays a whole drag: enter the page, wait for the drop zone to appear, then drop on whatever lies
 * on top.
 */
async function drop(transfer: DataTransfer) {
  const toolbar = composePage().getByRole('toolbar');
  await expect.element(toolbar).toBeVisible();
  fire(composePage().element(), 'dragenter', transfer);
  const hint = page.getByText(/^Drag .*here to/);
  await expect.element(hint).toBeVisible();
  // The zone covers the whole page, even the editor's toolbar.
  const { x, y } = toolbar.element().getBoundingClientRect();
  // elementFromPoint gives the topmost element 4 px inside the toolbar's corner, which is the zone
  // if it really covers the toolbar. It returns null for a point outside the viewport, hence the
  // fallback.
  fire(document.elementFromPoint(x + 4, y + 4) ?? document.body, 'drop', transfer);
}

it('gives each refused file its own message and keeps the rest', async () => {
  const { composer, backend } = await startWriting('Hello');
  // An own `size` property hides the getter of File, so one byte of content passes for 2 ** 40
  // bytes without using the memory.
  const huge = Object.defineProperty(new File(['x'], 'huge.bin'), 'size', { value: 2 ** 40 });
  await drop(
    transferOf(new File(['a'], 'ok.txt'), new File([], 'empty.txt'), new File(['a'], 'run.exe')),
  );
  composer.appendAttachment(huge);
  // ok.txt has to be through before failures are set up, or its requests could use up one that is
  // meant for a later file.
  await poll(() => composer.value.attachments[0]?.status).toBe('SUCCESSFUL');
  // Capacity and use are equal, which leaves 0 bytes for the 6 MiB of scan.tif.
  const fullStation = { status: 0, resultCode: 200, data: { capacity: 2 ** 30, used: 2 ** 30 } };
  await backend.control.failNext({
    request: 'DriveGetStorageInfo',
    failure: { body: fullStation },
  });
  const scan = new File([new Uint8Array(6 * 2 ** 20)], 'scan.tif');
  composer.appendAttachment(scan, { forceAsBigAttachment: true });
  await backend.control.failNext({ request: '/attachment/uploadex', failure: { status: 500 } });
  composer.appendAttachment(new File(['b'], 'late.txt'));

  const messages = {
    'empty.txt': 'This file is empty',
    'run.exe': "This file type isn't allowed",
    'huge.bin': /^Over the .* limit/,
    'scan.tif': 'Not enough space in your transfer station',
    'late.txt': 'Upload failed',
  };
  for (const [name, text] of Object.entries(messages)) {
    await expect.element(card(name).getByText(text)).toBeVisible();
  }
  // Only failures that may pass can be retried. The empty file, the forbidden type and the
  // excessive size would fail again.
  expect(composer.value.attachments.filter((it) => it.canRetry)).toMatchObject([
    { filename: 'scan.tif' },
    { filename: 'late.txt' },
  ]);
  await card('run.exe').hover();
  await card('run.exe').getByRole('button', { name: 'Delete' }).click();
  // Six files were appended, refused ones included, and run.exe was deleted.
  expect(composer.value.attachments).toHaveLength(5);
});

it('tells a file that was changed on the disk from one that is still to be attached, and attaches it', async () => {
  const missingFiles = [{ filename: 'report.pdf', size: 0 }];
  const { composer } = await startWriting('Hello', { defaults: { missingFiles } });
  // A file in the browser's private file system can change after it was picked, which a File built
  // in memory cannot.
  const folder = await navigator.storage.getDirectory();
  const handle = await folder.getFileHandle('plan.txt', { create: true });
  const write = async (text: string) => {
    const writable = await handle.createWritable();
    await writable.write(text);
    await writable.close();
  };
  await write('north pier');
  // The File describes the content at this moment. The write after it makes the File stale, so
  // reading it for the upload fails.
  const file = await handle.getFile();
  await write('south pier, berth 12');
  composer.appendAttachment(file);
  await expect.element(card('plan.txt').getByText('This file was moved or changed')).toBeVisible();
  const missing = card('report.pdf').getByText('Not attached yet. Add this file.');
  await chooseFile(missing, new File(['a'], 'report.pdf'));
  // The chosen file takes the first place, where the missing one stood, and plan.txt stays second.
  // A third item would mean that the file was added beside the missing one.
  await poll(() => composer.value.attachments.map(({ status }) => status)).toEqual([
    'SUCCESSFUL',
    'FAILED',
  ]);
});

it('shows where to drop a file as long as that is over the page, in whatever order frames report it', async () => {
  await startWriting('');
  const transfer = transferOf(new File(['a'], 'a.txt'));
  const hint = page.getByText(/^Drag .*here to/);
  const text = bodyEditor().element();
  // The leave comes after the enter although the pointer is still over the page, so the dragover
  // has to be what decides.
  for (const type of ['dragenter', 'dragleave', 'dragover']) fire(text, type, transfer);
  await expect.element(hint).toBeVisible();
  // Two enters without a leave would keep a simple counter above zero for good. The hint must
  // still go once the drag is reported outside the page.
  for (const type of ['dragenter', 'dragenter']) fire(text, type, transfer);
  // The dragover is fired again at every try, as a browser repeats it during a real drag.
  await poll(() => {
    fire(document.body, 'dragover', transfer);
    return hint.query();
  }).toBeNull();
});

it('never lets the browser open a file that is dropped beside the zone', async () => {
  await startWriting('');
  // No dragenter comes first, so the drop hits the page itself and not the zone. Unless the event
  // is prevented, a browser opens the dropped file in place of the app.
  const event = fire(composePage().element(), 'drop', transferOf(new File(['a'], 'a.txt')));
  expect(event.defaultPrevented).toBe(true);
});

it('says why local files may not be attached', async () => {
  const backend = await connectTestBackend();
  const deniedAccess: `DENY_${string}`[] = ['DENY_LOCAL_ATTACHMENT_UPLOAD'];
  // The policy is set before the window opens, so that the menu is built with it.
  await backend.control.setPolicy({ email: sampleEmail, deniedAccess });
  await startWriting('', { backend });
  await button('Attach').click();
  const entry = page.getByRole('menuitem', { name: 'Files from this computer' });
  await expect.element(entry).toHaveAttribute('aria-disabled', 'true');
  // Hovers the text and not the menu item, because the tooltip is wrapped around the label only.
  await entry.getByText('Files from this computer').hover();
  await expect.element(page.getByText(/security policy/)).toBeVisible();
});

it('sends a drive file, and a mail dropped from the list', async () => {
  const { backend, sdk, whenClosed } = await startWriting('Hello');
  await button('Attach').click();
  await page.getByRole('menuitem', { name: 'Files from Drive' }).click();
  await expect.element(dialog().getByText('Safety briefing.pdf')).toBeVisible();
  await dialog().getByRole('button', { name: 'Contracts' }).click();
  await dialog().getByRole('checkbox', { name: 'Pilotage agreement.pdf' }).click();
  await expect.element(button('My files')).toBeVisible();
  await button('OK').click();

  const query = { query: '{"folderId":"2"}', offset: 0, length: 1 };
  const [mail] = (await backend.requestAs(sampleEmail, 'MailQueryMailList', query)).dataList ?? [];
  getMailDrags().setDragSourceData({
    sdk,
    trait: {},
    actionTarget: { type: 'mail', ids: [mail?.mailId ?? ''] },
  });
  // The send starts while the mail is still being downloaded, and must wait for its upload too.
  await backend.control.delay({ request: 'MailGetMailDownloadUrl', milliseconds: 1500 });
  // The upload needs the downloaded mail, so the two delays add up to about 2.5 seconds, long
  // after the click on send.
  await backend.control.delay({ request: '/attachment/uploadex', milliseconds: 1000 });
  await drop(new DataTransfer());
  await sendButton().click();
  await whenClosed();

  const [received] = await findReceived(backend);
  // The dropped mail is the only entry here. The drive file is not in this list, so the last check
  // looks for its name in the whole mail.
  expect(received?.attachList?.map(({ fileName }) => fileName)).toEqual([
    expect.stringMatching(/\.eml$/),
  ]);
  expect(JSON.stringify(received)).toContain('Pilotage agreement.pdf');
});

it('takes a mail that is dragged from another account, but not an attachment', async () => {
  const { backend, composer, runtime } = await startWriting('', {
    accounts: [sampleEmail, colleagueEmail],
  });
  const sdk = unwrap(await runtime.accounts.getAccountCoreSdk(colleagueEmail));
  const policy = sdk.globalConfigSDK.getAccessPolicyRM();
  // Waits for the other account's policy, so that the drop does not depend on how fast it loads.
  await poll(() => policy.value.mailAndAttachmentDownloadAndShare).toBe('allowed');
  const [mail] = await findMails(backend, { email: colleagueEmail, about: 'Welcome to Northmere' });
  const mailId = mail?.mailId ?? '';
  getMailDrags().setDragSourceData({
    sdk,
    trait: {},
    actionTarget: { type: 'mail', ids: [mailId] },
  });
  await drop(new DataTransfer());
  await expect.element(card('Welcome to Northmere.eml')).toBeVisible();
  // A synthetic drop is not followed by a dragend, so the test sends one to finish this drag
  // before the next begins.
  dispatchEvent(new Event('dragend'));

  // The list can be empty: the foreign accountId is enough for the refusal.
  getAttachmentDrags().setDragSourceData({ accountId: sdk.accountId, attachments: [] });
  await drop(new DataTransfer());
  dispatchEvent(new Event('dragend'));
  await expect.element(page.getByText(/belongs to another account/)).toBeVisible();
  expect(composer.value.attachments).toHaveLength(1);
});

it('attaches the mails of a dropped conversation without an unsent reply', async () => {
  const { backend, sdk, composer } = await startWriting('');
  // The shared sessionId makes one conversation of the two mails, of which the second lies in the
  // drafts folder.
  const mail = { email: sampleEmail, from: jonas, sessionId: 'quay-conversation' };
  await backend.control.receiveMail({ ...mail, subject: 'Quay 4' });
  const { drafts: folderId } = folders;
  await backend.control.receiveMail({ ...mail, subject: 'Re: Quay 4', folderId });
  // Either mail would do here, as only the sessionId is used.
  const [received] = await findMails(backend, { about: 'Quay 4' });
  getMailDrags().setDragSourceData({
    sdk,
    trait: {},
    actionTarget: { type: 'session', ids: [received?.sessionId ?? ''] },
  });
  await drop(new DataTransfer());
  await expect.element(card('Quay 4.eml')).toBeVisible();
  expect(composer.value.attachments).toHaveLength(1);
});

it('hides links in the body while the attachment list shows the same files', async () => {
  const downloadUrl = 'https://files.northmere.example/get?item=7&part=1';
  // In HTML the & of the address is written as &amp;. The parsed link then has the same address as
  // the attachment below, which is what ties the two together.
  const link = `<a href="${downloadUrl.replace('&', '&amp;')}">plan.zip</a>`;
  const content = `<p>As promised</p><div class="__tervix__bigattach">${link}</div>`;
  const { composer } = await startWriting('', {
    defaults: { body: { contentType: 'html', content } },
  });
  // Undefined until the editor holds a link, so the first poll also waits for the body to load. A
  // later false means that the link is still in the document but hidden; a removed one would give
  // undefined.
  const isLinkShown = () => bodyEditor().element().querySelector('a')?.checkVisibility();
  await poll(isLinkShown).toBe(true);

  const type = MailAttachmentType.ForwardedBigAttachment;
  composer.appendUploadedAttachments([{ type, filename: 'plan.zip', size: 5, downloadUrl }]);
  await poll(isLinkShown).toBe(false);
  composer.removeAttachment(composer.value.attachments[0]?.id ?? '');
  await poll(isLinkShown).toBe(true);
});

it('marks a large file whose link has expired, and asks before it sends that on', async () => {
  const { backend, composer } = await startWriting('As promised');
  const downloadUrl = 'https://files.northmere.example/attachment/gdown?itemid=gone';
  const type = MailAttachmentType.ForwardedBigAttachment;
  composer.appendUploadedAttachments([{ type, filename: 'plan.zip', size: 5, downloadUrl }]);
  await expect.element(card('plan.zip').getByText('Expired')).toBeVisible();
  await sendButton().click();
  await expect.element(dialog().getByRole('list')).toHaveTextContent('plan.zip (Expired)');
  await button('Cancel').click();
  // Cancelling the question must leave the mail unsent.
  expect(await findReceived(backend)).toEqual([]);
});

it('keeps a confidential mail that forbids forwarding from being attached', async () => {
  const { backend, sdk, composer, tabController, composeTabs } = await startWriting('');
  const about = 'For your eyes only';
  const mail = { from: jonas, to: [{ email: sampleEmail }], subject: about };
  // Sent through the backend as the other user, so that the restriction arrives with a received
  // mail.
  await backend.requestAs(jonas.email, 'MailSendMail', {
    mailJsonData: JSON.stringify({ ...mail, confidentiality: { operationForbidden: true } }),
  });
  const [received] = await findMails(backend, { about });
  getMailDrags().setDragSourceData({
    sdk,
    trait: {},
    actionTarget: { type: 'session', ids: [received?.sessionId ?? ''] },
  });
  await drop(new DataTransfer());
  await expect.element(page.getByText(/confidential/)).toBeVisible();
  expect(composer.value.attachments).toEqual([]);

  // The compose tab is closed so that the mail can be clicked in the list.
  tabController.remove(composeTabs()[0]?.key ?? '', { force: true });
  await page.getByRole('cell').getByText(about).click({ button: 'right' });
  // Waiting for an entry that must be there shows that the menu is open. Without it, the check for
  // the absent entry would pass before the menu appears.
  await expect.element(page.getByRole('menuitem', { name: 'Reply all' })).toBeVisible();
  expect(page.getByRole('menuitem', { name: 'Forward as attachment' }).query()).toBeNull();
});

it('attaches a picture that is pasted into plain text, but not the one beside copied cells', async () => {
  const { composer } = await startWriting('Hello', {
    defaults: { body: { contentType: 'text', content: '' } },
  });
  const names = () => composer.value.attachments.map(({ filename }) => filename);
  // Returns whether the page handled the paste itself; false leaves it to the browser's own
  // handling.
  function paste(name: string, text = '') {
    const clipboardData = transferOf(new File(['x'], name, { type: 'image/png' }));
    if (text) clipboardData.setData('text/plain', text);
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    bodyEditor().element().dispatchEvent(event);
    return event.defaultPrevented;
  }
  // Copied cells bring their text, with a tab between the columns, and a picture of themselves.
  // The text is what the user wants, so the picture is ignored.
  expect(paste('image.png', 'Berth\t12')).toBe(false);
  expect(names()).toEqual([]);
  expect(paste('image.png')).toBe(true);
  // Here the text is only the path of the copied picture, so the picture is attached all the same.
  expect(paste('crane.png', '/home/clara/crane.png')).toBe(true);
  expect(names()).toEqual(['image.png', 'crane.png']);
});

it('uploads a pasted picture, even if the text is formatted and sent meanwhile', async () => {
  const { backend, whenClosed } = await startWriting('Hello');
  await expect.element(button('Bold')).toBeVisible();
  // A blank canvas yields a valid picture as a data: address, without a file.
  const picture = document.createElement('canvas').toDataURL();
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/html', `<p>Berth <img src="${picture}"></p>`);
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  bodyEditor().element().dispatchEvent(paste);
  await poll(() => bodyEditor().element().querySelector('img')).toBeTruthy();
  // Calls the element's own click, which acts at once, where the locator's click would first wait
  // and give the upload time to finish.
  (button('Bold').element() as HTMLElement).click();
  await sendButton().click();
  await whenClosed();

  const body = (await findReceived(backend))[0]?.body;
  // The picture must still be in the body, but with another address in place of the pasted data.
  expect(body).toContain('<img');
  expect(body).not.toContain('data:image');
});
