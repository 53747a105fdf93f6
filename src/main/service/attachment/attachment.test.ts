import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { deserializeResult, GlobalErrCode, ok } from 'corvane-err-utils';
import { colleagueEmail, openPage, startSyncedAccount, unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { buildDownloadAttachmentSchemeUri, getAvatarUri } from '#common/customProtocol/index.ts';
import { startLogging } from '../../monitor/logger.ts';

async function setUp() {
  const account = await startSyncedAccount();
  const { email, service, runtime } = account;
  const mail = { from: { email: 'a@b.example' }, subject: 'Files', pictureNames: ['chart.png'] };
  const mailId = service.control.receiveMail({
    email,
    ...mail,
    fileNames: ['a b.txt', 'logo.SVG'],
  });
  const uriOf = (attachmentId: string, name: string, accountId?: string) =>
    buildDownloadAttachmentSchemeUri({ mailId, accountId, attachmentId, name });
  return Object.assign(account, { mailId, uriOf, page: openPage(runtime.bridge) });
}

it('saves and opens an attachment, also with an expired token', async () => {
  await using account = await setUp();
  const { email, page, uriOf, service, runtime, instance } = account;
  await instance.sync.catchUp();
  service.control.failNext({ request: '/v1/attachment', failure: { status: 401 } });
  const saved = unwrap(
    deserializeResult(await page.downloadFile.downloadAttachment(email, uriOf('1', 'a b.txt'))),
  );
  expect(await readFile(saved.downloadedFilePath ?? '', 'utf8')).toBe('a b.txt');
  const nameless = await page.downloadFile.downloadAttachment(email, uriOf('1', ''));
  expect(unwrap(deserializeResult(nameless)).filename).toBe('1');

  unwrap(deserializeResult(await page.preview.previewLocalFile(email, uriOf('2', '../logo.SVG'))));
  const [opened = ''] = runtime.system.opened;
  expect(opened).toMatch(/cache\/preview\/open-\w{6}\/logo\.SVG$/);
  expect(await readFile(opened, 'utf8')).toBe('logo.SVG');

  const { countRequests } = service.control;
  unwrap(deserializeResult(await page.preview.prepareLocalFile(email, uriOf('1', 'plan.txt'))));
  expect(runtime.system.opened).toHaveLength(1);
  const downloads = countRequests({})['/v1/attachment'];
  unwrap(deserializeResult(await page.preview.previewLocalFile(email, uriOf('1', 'plan.txt'))));
  expect(runtime.system.opened).toHaveLength(2);
  expect(countRequests({})['/v1/attachment']).toBe(downloads);

  // What could be a program is saved instead.
  unwrap(deserializeResult(await page.preview.previewLocalFile(email, uriOf('2', 'logo'))));
  expect(runtime.system.opened).toHaveLength(2);
  expect(await readFile(join(dirname(saved.downloadedFilePath ?? ''), 'logo'), 'utf8')).toBe(
    'logo.SVG',
  );

  const openedMails: string[] = [];
  runtime.openFileHandler.register('.eml', (filePath) => openedMails.push(filePath));
  unwrap(deserializeResult(await page.preview.previewLocalFile(email, uriOf('1', 'plan.eml'))));
  expect(openedMails).toEqual([expect.stringMatching(/plan\.eml$/)]);
  expect(runtime.system.opened).toHaveLength(2);
});

it('opens a whole attachment, although the connection was lost in the middle', async () => {
  await using account = await setUp();
  const { email, page, uriOf, runtime, instance } = account;
  async function* breakOff() {
    yield 'half';
    throw Object.assign(new Error('aborted'), { code: 'ECONNRESET' });
  }
  const { attachmentHandler } = instance;
  const openLost = async () => {
    Object.assign(instance, { attachmentHandler });
    return ok({ stream: Readable.from(breakOff()), name: 'a.txt' });
  };
  Object.assign(instance, { attachmentHandler: openLost });
  unwrap(deserializeResult(await page.preview.previewLocalFile(email, uriOf('1', 'a.txt'))));
  expect(await readFile(runtime.system.opened[0] ?? '', 'utf8')).toBe('a b.txt');
});

it('leaves no decrypted copy of an opened attachment behind', async () => {
  await using account = await setUp();
  const { email, page, uriOf, runtime, instance } = account;
  const stream = Readable.from(['contract']);
  Object.assign(instance, {
    attachmentHandler: async () => ok({ stream, name: 'a.txt', isDecrypted: true }),
  });
  unwrap(deserializeResult(await page.preview.previewLocalFile(email, uriOf('1', 'a.txt'))));
  const [opened = ''] = runtime.system.opened;
  expect(await readFile(opened, 'utf8')).toBe('contract');
  await runtime.system.quit();
  await expect(readFile(opened)).rejects.toThrow('ENOENT');
});

it('uses the new token when the old one is refused after its renewal', async () => {
  await using account = await setUp();
  const { email, page, uriOf, service, instance } = account;
  const { control } = service;
  const request = '/v1/attachment';
  await instance.sync.catchUp();
  control.hold({ request });
  const saving = page.downloadFile.downloadAttachment(email, uriOf('1', 'a b.txt'));
  await expect.poll(() => control.countRequests({})[request]).toBe(1);
  unwrap(await instance.accessTokenManager.refreshAccessToken());
  control.failNext({ request, failure: { status: 401 } });
  control.release({ request });
  unwrap(deserializeResult(await saving));
  expect(control.countRequests({})['/oauth2/v2.0/token.json']).toBe(1);
});

it('refuses the attachments of another account, and logs failures without the token', async () => {
  await using account = await setUp();
  const { email, page, uriOf, instance, mailId } = account;
  const foreign = uriOf('1', 'a', colleagueEmail);
  const mismatch = { value: { reason: 'Attachment data source does not match download account' } };
  expect(await page.downloadFile.downloadAttachment(email, foreign)).toMatchObject(mismatch);
  expect(await page.preview.previewLocalFile(email, foreign)).toMatchObject(mismatch);

  const { mail, attachment } = unwrap(
    await instance.mailClient.findMailWithAttachment({ mailId, attachmentId: '1' }),
  );
  const encrypted = { ...attachment, extHeaders: { 'x-tervix-attachment-crypto-key-id': 'k' } };
  expect((await instance.getMailAttachmentContentStream(mail, encrypted)).value).toMatchObject({
    code: GlobalErrCode.ATTACHMENT_DOWNLOAD_DECRYPT_ATTACHMENT_CRYPTO_INFO_NOT_FOUND,
  });

  const token = unwrap(await instance.accessTokenManager.getAccessToken());
  startLogging(account.userRootPath);
  const failures = [];
  for (const failure of ['cutConnection', { status: 500 }] as const) {
    account.service.control.reset({});
    account.service.control.failNext({ request: '/v1/attachment', failure, times: 2 });
    failures.push(await page.downloadFile.downloadAttachment(email, uriOf('1', 'a')));
  }
  expect(failures).toMatchObject([{ isErr: true }, { value: { code: 'http:500', filename: 'a' } }]);
  const readLog = () => readFile(join(account.userRootPath, 'main.log'), 'utf8');
  await expect
    .poll(readLog)
    .toMatch(/downloadAttachment\] failed.*downloadAttachment\] failed.*500/s);
  expect(JSON.stringify(failures) + (await readLog())).not.toContain(token);
});

it('serves inline images and avatars', async () => {
  await using account = await setUp();
  const { email, uriOf, service, runtime, page } = account;
  const loadImage = async (uri: string) =>
    runtime.system.loadImage(await page.downloadFile.signAttachmentUri(uri));
  const picture = await loadImage(uriOf('3', 'chart.png', email));
  expect('stream' in picture && (await buffer(picture.stream)).toString('latin1', 1, 4)).toBe(
    'PNG',
  );
  expect(await loadImage(uriOf('2', 'x', email))).toMatchObject({ contentType: 'image/svg+xml' });
  for (const uri of [uriOf('9', 'x', email), uriOf('1', 'x'), uriOf('1', 'x', colleagueEmail)]) {
    expect(await loadImage(uri)).toMatchObject({ status: 500 });
  }
  const foreign = `${uriOf('3', 'chart.png', email)}&signature=AAAA`;
  expect(await runtime.system.loadImage(foreign)).toMatchObject({ status: 500 });
  service.control.failNext({ request: '/v1/attachment', failure: 'cutConnection', times: 9 });
  expect(await loadImage(uriOf('3', 'chart.png', email))).toEqual({ refused: true });
  service.control.reset({});

  const avatar = (address: string, version?: string) =>
    loadImage(getAvatarUri({ accountId: email, address, size: 64, version }));
  for (const _round of [1, 2]) {
    expect(await avatar(colleagueEmail)).toMatchObject({ contentType: 'image/png' });
    expect(await avatar('nobody@b.example')).toMatchObject({ status: 204 });
  }
  const countDownloads = () => service.control.countRequests({})['/attachment/downloadex'];
  expect(countDownloads()).toBe(2);
  expect(await avatar(colleagueEmail, 'new')).toMatchObject({ contentType: 'image/png' });
  expect(countDownloads()).toBe(3);
  service.control.failNext({ request: '/attachment/downloadex', failure: { status: 500 } });
  expect(await avatar(colleagueEmail, 'newer')).toMatchObject({ contentType: 'image/png' });
});
