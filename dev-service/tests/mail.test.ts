/*
 * Takes mail through its life as a client sees it: drafts, sending, delay, recall,
 * confidentiality, attachments, folders, tags and external mailboxes. All tests but the last share
 * one service, with Clara as the usual sender and Jonas as the usual recipient. Their mailboxes
 * keep what earlier tests left, so many checks look at the newest mail of a folder or search for a
 * subject. compose builds a mail that a test then varies, and upload supplies a file for it. The
 * last test runs two services in turn on one data directory.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { unzipSync } from 'fflate';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type DevService, startDevService } from '../index.ts';
import { SystemFolder } from '../mailbox/folders.ts';
import { clara as claraPerson, jonas as jonasPerson } from '../sample/people.ts';
import { TestClient } from './TestClient.ts';

let service: DevService;
let clara: TestClient;
let jonas: TestClient;

beforeAll(async () => {
  service = await startDevService();
  clara = new TestClient(service, claraPerson.email);
  jonas = new TestClient(service, jonasPerson.email);
});
afterAll(() => service.stop());

/**
 * The changes are spread last, so they can replace the recipient or the subject as well as add
 * fields.
 */
function compose(changes: object) {
  return {
    mailJsonData: { from: claraPerson, to: [jonasPerson], subject: 'Opening hours', ...changes },
  };
}

/** Uploads a file of Clara's, and returns its place for a mail. */
async function upload(content: Buffer) {
  const startupInfo = await (await clara.fetch('/corvane/getStartupInfo')).text();
  // The answer wraps its JSON in other text: 17 characters before it and one after it are cut off.
  const { userProfile } = JSON.parse(startupInfo.slice(17, -1));
  const query = new URLSearchParams({ e: clara.email, s: userProfile.attachToken, n: 'note.txt' });
  const uploaded = await clara.fetch(`/attachment/uploadex?${query}`, {
    method: 'POST',
    body: content,
  });
  // The answer is form-encoded, and its l field is the temporary place by which a save or a
  // sending finds the file.
  const tempUrl = new URLSearchParams(await uploaded.text()).get('l');
  return { fileName: 'note.txt', tempUrl };
}

test('the password of a confidential mail opens its files, too', async () => {
  const content = Buffer.from('Salaries');
  const confidentiality = { operationForbidden: false, password: 'quayside' };
  const sending = compose({ attachList: [await upload(content)], confidentiality });
  expect(await clara.request('MailSendMail', sending)).toEqual({ status: 0 });
  const { mailId, clientExtraInfo } = await jonas.newest(SystemFolder.Inbox);

  const detail = await jonas.core('/v1/mail/detail', { itemId: mailId });
  // The recipient's copy points back to its owner and to the owner's own copy in the Sent folder,
  // which has its own mail id.
  expect(detail).toMatchObject({
    confidentialOwner: clara.email,
    confidentialOwnerMailId: (await clara.newest(SystemFolder.Sent)).mailId,
  });
  const place = { m: mailId, f: detail.attachList[0].id, e: jonas.email, n: 'note.txt' };
  const link = `/attachment/downloadex?${new URLSearchParams(place)}`;
  // Until the right password has been given, the file answers like one that does not exist. A
  // wrong password does not change that.
  expect((await jonas.fetch(link)).status).toBe(404);
  // The password request names the mail by this value and not by its mail id.
  const h = clientExtraInfo['x-tervix-confidentiality-identity'];
  await jonas.request('MailLoadConfidentialMail', { h, c: 'wrong' });
  expect((await jonas.fetch(link)).status).toBe(404);
  await jonas.request('MailLoadConfidentialMail', { h, c: 'quayside' });
  // The link is the same as before, so the service itself must remember that Jonas has given the
  // password.
  expect(await (await jonas.fetch(link)).text()).toBe('Salaries');
});

test('a draft keeps its file through a second save, and leaves when the mail is sent', async () => {
  const content = Buffer.from('Quay 4 opens at noon.');
  // The clientId is the client's own mark for the file, and the saved draft has to hand it back.
  const file = { ...(await upload(content)), clientId: 'file-1' };
  const first = await clara.request('MailSaveMail', compose({ attachList: [file] }));
  expect(first.data.attachList).toMatchObject([{ clientId: 'file-1', size: content.length }]);
  // Later saves pass on what the first save returned, not the temporary upload, so the file must
  // be found through the draft.
  const attachList = first.data.attachList;
  const second = await clara.request(
    'MailSaveMail',
    compose({ attachList, mailId: first.data.mailId, body: '<p>See the note.</p>' }),
  );
  // Each save gives the draft a new mail id, so the next step must use the id from the latest
  // answer.
  expect(second.data.mailId).not.toBe(first.data.mailId);
  // The tag is set between two saves, to show that the next save carries it over.
  const star = { mails: [second.data.mailId], op: 'changetag', argument: { tagAdd: ['3'] } };
  await clara.request('MailOperateMails', star);
  // This overwrites the data of the constant in place, so the lines below see the newest mail id
  // and attachments.
  Object.assign(
    second,
    await clara.request('MailSaveMail', compose({ attachList, mailId: second.data.mailId })),
  );
  expect(await clara.newest(SystemFolder.Drafts)).toMatchObject({ tagList: ['3'] });
  const drafts = { query: { folderId: SystemFolder.Drafts, keyword: 'Opening hours' } };
  // One hit after three saves shows that a save replaces the earlier draft and does not add
  // another.
  expect(await clara.request('MailQueryMailList', drafts)).toMatchObject({ total: 1 });

  const { mailId } = second.data;
  // The mail id ties the sending to the draft, which must then be gone from the folder.
  const sending = compose({ attachList: second.data.attachList, mailId, body: '<p>Final.</p>' });
  expect(await clara.request('MailSendMail', sending)).toEqual({ status: 0 });
  expect(await clara.request('MailQueryMailList', drafts)).toMatchObject({ total: 0 });

  const received = await jonas.readNewest(SystemFolder.Inbox);
  expect(received).toMatchObject({ subject: 'Opening hours', body: '<p>Final.</p>', read: false });
  const { objectId: m, attachmentId: f, owner: e } = received.attachList[0];
  const link = `/attachment/downloadex?${new URLSearchParams({ m, f, e, n: 'note.txt' })}`;
  expect(Buffer.from(await (await jonas.fetch(link)).arrayBuffer())).toEqual(content);
  // The link names Jonas's copy and account, so it gives Clara nothing, although she sent the
  // file.
  expect((await clara.fetch(link)).status).toBe(404);
});

test('a mail embeds the pictures that it shows, and none that its text only names', async () => {
  const { tempUrl } = await upload(Buffer.from('pixels'));
  // The address is written as in HTML source, where an ampersand in an attribute is &amp;.
  const source = `/attachment/downloadex?n=a.png&amp;t=2&amp;f=${tempUrl}`;
  const send = (body: string) => clara.request('MailSendMail', compose({ body }));
  const readBody = async () => (await jonas.readNewest(SystemFolder.Inbox)).body;
  // The address stands once in plain text and once inside a textarea, whose content HTML treats as
  // text. Neither shows a picture, so the body must arrive unchanged.
  const text = `<p>Write src="${source}"</p><textarea><img src="${source}"></textarea>`;
  expect(await send(text)).toEqual({ status: 0 });
  expect(await readBody()).toBe(text);
  // An unquoted alt and a single-quoted src are valid HTML, so this picture must be recognised.
  expect(await send(`<img alt=a src='${source}'>`)).toEqual({ status: 0 });
  // The picture now points to the recipient's copy, with Jonas in the e field. Only the src is
  // rewritten: the alt stays unquoted.
  expect(await readBody()).toMatch(/^<img alt=a src="\/attachment\/.*m=.*e=jonas.*">$/);
});

test('a moved mail keeps its lasting id, and its old mail id is worth nothing', async () => {
  const before = await clara.newest(SystemFolder.Inbox);
  const move = { mails: [before.mailId], op: 'move', argument: '103', folderCount: '1' };
  const moved = await clara.request('MailOperateMails', move);
  // The answer to the move already carries the new folder counts, so a client need not ask for
  // them.
  expect(moved.extend.mailNav.folders).toContainEqual(
    expect.objectContaining({ id: '103', total: 2 }),
  );
  const after = await clara.newest('103');
  expect(after.id).toBe(before.id);
  expect(after.mailId).not.toBe(before.mailId);
  // The old mail id fails in two ways: loading answers with a bare status 0, while moving gives an
  // error code.
  expect(await clara.request('MailLoadMail', { mailId: before.mailId })).toEqual({ status: 0 });
  expect(await clara.request('MailOperateMails', move)).toMatchObject({
    errorCode: 'mail.notFound',
  });
});

test('the mail of chosen senders moves, and nobody else’s', async () => {
  const { folder } = await clara.request('NavigateCreateFolder', { name: 'Harbours' });
  for (const email of ['ann@x.example', 'joann@x.example', 'bo@y.example', 'bo@y.example.org']) {
    const from = { name: email, email };
    service.control.receiveMail({ email: clara.email, from, subject: email, body: '' });
  }
  // Ann has a capital here but not in the mail, so case must not matter. The folder is read
  // straight afterwards, so the move must be done when this request answers.
  await clara.request('CreateAsyncMoveMailsTask', {
    targetFolderId: folder.id,
    conditions: {
      fromAddresses: ['Ann@x.example'],
      fromDomains: ['y.example'],
      folderIds: [SystemFolder.Inbox],
    },
  });
  const query = { folderId: folder.id };
  const { dataList } = await clara.request('MailQueryMailList', { query });
  // Sorting makes the check independent of the order in which the list comes.
  expect(dataList.map(({ subject }: { subject: string }) => subject).sort()).toEqual([
    ...['ann@x.example', 'bo@y.example'],
  ]);
  // A later test expects an exact list of folders, in which this one would be too many.
  await clara.request('NavigateRemoveFolder', { folderId: folder.id });
});

test('a delayed mail can be called back until its time', async () => {
  // The uuid is also the subject, so one value serves to find the mail and to call it back.
  const send = (uuid: string, timeInSeconds: number) =>
    clara.request('MailSendMail', compose({ subject: uuid, delaySend: { uuid, timeInSeconds } }));
  const [early, late] = [randomUUID(), randomUUID()];
  // A minute is far longer than the steps below take, so the mail is still waiting when it is
  // called back.
  await send(early, 60);
  expect((await jonas.newest(SystemFolder.Inbox)).subject).not.toBe(early);
  const recalled = await clara.request('CancelDelaySendMail', { uuid: early });
  // The mail is not lost when called back: it lies among the drafts, under the mail id that the
  // answer gives.
  expect(await clara.newest(SystemFolder.Drafts)).toMatchObject({
    mailId: recalled.mailId,
    subject: early,
  });

  await send(late, 0.05);
  // The delay is 50 ms. Polling waits for the arrival itself, so the call below is sure to come
  // too late.
  await expect.poll(async () => (await jonas.newest(SystemFolder.Inbox)).subject).toBe(late);
  expect(await clara.request('CancelDelaySendMail', { uuid: late })).toMatchObject({
    errorCode: 'mail.alreadySent',
  });
});

test('the service names the recipients that it refuses, and delivers to the others', async () => {
  const nobody = { name: '', email: 'nobody@northmere.example' };
  const response = await clara.request('MailSendMail', compose({ to: [nobody, jonasPerson] }));
  // Only the refused address is listed, and the mail is still filed under Sent for the recipient
  // who gets it.
  expect(response.fail).toEqual([nobody.email]);
  expect(await clara.newest(SystemFolder.Sent)).toMatchObject({ sendStatus: 1 });
});

test('a mail is encrypted only for recipients with a certificate', async () => {
  const smimeConfig = { signatureEnabled: true, encryptEnabled: true };
  // One recipient without a certificate is enough to stop the whole mail. The same mail to Jonas
  // alone goes out below.
  const cc = [{ name: '', email: 'ann@hollin.example' }];
  expect(await clara.request('MailSendMail', compose({ smimeConfig, cc }))).toMatchObject({
    errorCode: 'smime.certNotFound',
  });
  expect(await clara.request('MailSendMail', compose({ smimeConfig }))).toEqual({ status: 0 });
});

test('a confidential mail that forbids it is not forwarded as a file', async () => {
  // Clara sets the ban when she sends, and it binds Jonas: his own copy cannot be forwarded.
  await clara.request('MailSendMail', compose({ confidentiality: { operationForbidden: true } }));
  const { mailId } = await jonas.newest(SystemFolder.Inbox);
  expect(await jonas.request('MailForwardMail', { mails: [mailId] })).toMatchObject({
    errorCode: 'mail.forwardForbidden',
  });
});

test('a sent mail can be taken back from those who have not read it', async () => {
  // Marks the newest mail of the inbox as read, so it must run before another mail arrives there.
  const read = async (client: TestClient) => {
    const { mailId } = await client.newest(SystemFolder.Inbox);
    await client.request('MailOperateMails', { mails: [mailId], op: 'markread' });
  };
  const mei = { name: 'Mei Tanaka', email: 'mei.tanaka@northmere.example' };
  await clara.request('MailSendMail', compose({ subject: 'Oops', to: [jonasPerson, mei] }));
  await read(jonas);
  const { mailId } = await clara.newest(SystemFolder.Sent);
  await clara.request('CreateRecallMailTask', { mailId });
  const { taskList } = await clara.request('GetAllTaskList');
  // Jonas has read the mail, so the recall fails for him and he keeps his copy. Mei has not, and
  // hers is gone from the inbox.
  expect(taskList[0].extend).toMatchObject({ failedRcpList: [{ email: jonas.email }] });
  expect(await jonas.newest(SystemFolder.Inbox)).toMatchObject({ subject: 'Oops' });
  const meis = new TestClient(service, mei.email);
  expect(await meis.newest(SystemFolder.Inbox)).not.toMatchObject({ subject: 'Oops' });
});

test('a mail’s files come as one package, and whole mails travel as files', async () => {
  const query = { keyword: 'August figures' };
  // Earlier tests have put other mails into this inbox, so the mail is found by a keyword and not
  // as the newest.
  const { mailId } = (await clara.request('MailQueryMailList', { query })).dataList[0];
  const requested = { mailId, attachmentIds: ['1', '2'] };
  await clara.request('CreatePackageAttachmentsTask', requested);
  const { taskList } = await clara.request('GetAllTaskList');
  // The finished task tells where the package lies, and that path takes the place of an attachment
  // id in the link.
  const place = { e: clara.email, f: taskList[0].extend.path, n: 'August.zip' };
  const zip = await clara.fetch(`/attachment/download?${new URLSearchParams(place)}`);
  const files = unzipSync(new Uint8Array(await zip.arrayBuffer()));
  expect(Object.keys(files)).toEqual(['August figures.csv', 'Hours per ship.png']);

  const { data } = await clara.request('MailForwardMail', { mails: [mailId] });
  const { objectId: m, attachmentId: f, fileName: n } = data.attachList[0];
  const link = new URLSearchParams({ m, f, n, e: clara.email });
  const eml = await (await clara.fetch(`/attachment/downloadex?${link}`)).text();
  // The mail is attached together with its headers, so its subject can be read as a line of the
  // file.
  expect(eml).toContain('Subject: August figures');
});

test('folders and tags can be made, arranged and removed with what is in them', async () => {
  const { folder } = await clara.request('NavigateCreateFolder', { name: 'Archive', parentId: '' });
  // This folder lies below Archive, so that removing Archive has to take a subfolder and its mail
  // along.
  const { folder: below } = await clara.request('NavigateCreateFolder', {
    name: 'Old',
    parentId: folder.id,
  });
  // Clara writes to herself, which puts a mail into her own inbox that she can move.
  await clara.request('MailSendMail', compose({ to: [claraPerson] }));
  const { mailId } = await clara.newest(SystemFolder.Inbox);
  await clara.request('MailOperateMails', { mails: [mailId], op: 'move', argument: below.id });
  const sorted = await clara.request('NavigateSortFolders', { parentId: '', isByName: '1' });
  // Only one level is sorted and returned, so the folder Old does not appear in the list.
  expect(sorted.folders.map(({ name }: { name: string }) => name)).toEqual([
    ...['Archive', 'Invoices', 'Projects'],
  ]);

  const { tag } = await clara.request('NavigateCreateTag', { name: 'Later', color: '#3954e4' });
  // The move has changed the mail id, so it is read again before the mail is tagged.
  const { mailId: placed } = await clara.newest(below.id);
  const change = { mails: [placed], op: 'changetag', argument: { tagAdd: [tag.id] } };
  await clara.request('MailOperateMails', change);
  expect(await clara.newest(below.id)).toMatchObject({ tagList: [tag.id] });
  await clara.request('NavigateRemoveTag', { tagId: tag.id });
  // Removing a tag must also take it off the mails that carry it.
  expect(await clara.newest(below.id)).toMatchObject({ tagList: [] });

  const { tag: next } = await clara.request('NavigateCreateTag', { name: 'Now' });
  // A reused id would let whatever still holds the old tag's id point to the new tag.
  expect(next.id).not.toBe(tag.id);

  await clara.request('NavigateRemoveFolder', { folderId: folder.id });
  // A rule for the old folder must not fill another one.
  const { folder: later } = await clara.request('NavigateCreateFolder', { name: 'Later' });
  expect([folder.id, below.id]).not.toContain(later.id);
  const { folders } = await clara.request('NavigateGetMailNavData', { queryFolder: '1' });
  expect(folders.map(({ name }: { name: string }) => name)).not.toContain('Old');
  // Mail from removed folders is expected among the deleted mails and not to vanish with the
  // folder.
  expect(await clara.newest(SystemFolder.Deleted)).toBeDefined();
  expect(await clara.request('NavigateRemoveFolder', { folderId: '2' })).toMatchObject({
    errorCode: 'folder.system',
  });
});

test('an external mailbox goes with its folder and the folders below it', async () => {
  const popAccount = 'clara@postbox.example';
  const popAccountInfo = {
    popAccount,
    popPassword: 'secret',
    popServer: 'pop.postbox.example',
    sendType: '0',
    automatic: '0',
    keepBackup: '1',
    transMethod: '1',
    samePWDAsPopAccount: '1',
    transMethodSmtp: '1',
  };
  const added = await clara.request('SettingGeneralAddPopAccount', { popAccountInfo });
  // Refusals come as an errorCode in the body, so its absence shows that the account was added.
  expect(added.errorCode).toBeUndefined();
  const { popAccounts } = await clara.request('SettingGeneralGetPopAccounts', { queryPop: '1' });
  // The service makes a folder for the account. Another one is put below it, to show that deleting
  // the account removes both.
  const below = { name: 'Receipts', parentId: popAccounts[0].folderId };
  const { folder } = await clara.request('NavigateCreateFolder', below);
  await clara.request('SettingGeneralDeletePopAccount', { popAccount });
  const { folders } = await clara.request('NavigateGetMailNavData', { queryFolder: '1' });
  const ids = folders.map(({ id }: { id: string }) => id);
  expect(ids).not.toContain(folder.id);
  expect(ids).not.toContain(below.parentId);
});

test('state lasts, also that of a mail that still waits to be sent, and the push address', async () => {
  const { mkdtemp, rm } = await import('node:fs/promises');
  const dataDirectory = await mkdtemp('/tmp/dev-service-test-');
  // Both services get the same directory, which is all that carries state from the first to the
  // second.
  const first = await startDevService({ dataDirectory });
  // The mail is due after 200 ms. The stop and the wait of 250 ms take the clock past that, so a
  // mail still waiting at the stop is overdue when the second service starts.
  const delaySend = { uuid: randomUUID(), timeInSeconds: 0.2 };
  await new TestClient(first, clara.email).request('MailSendMail', compose({ delaySend }));
  // The lazy match ends at the first closing brace, which cuts out the push entry alone. If
  // nothing matches, the result is undefined and the check for https fails.
  const findPush = async ({ url }: { url: string }) =>
    /"tamrix-httppush".*?\}/.exec(await (await fetch(`${url}/autoDiscover`)).text())?.[0];
  const push = await findPush(first);
  expect(push).toContain('https://');
  await first.stop();
  await wait(250);
  const second = await startDevService({ dataDirectory });
  // Clients may hold on to the push address, so a restart must not change it.
  expect(await findPush(second)).toBe(push);
  const again = new TestClient(second, jonas.email);
  // Sending an overdue mail may take a moment after the start, so the inbox is polled and not read
  // once.
  await expect
    .poll(() => again.newest(SystemFolder.Inbox))
    .toMatchObject({
      subject: 'Opening hours',
    });
  await second.stop();
  // The directory goes only after both services have stopped writing to it. The retries help where
  // the file system still reports it as busy.
  await rm(dataDirectory, { recursive: true, maxRetries: 10 });
});
