/*
 * Tests the offline cache end to end, with a synced account, a controllable mail service and real
 * files and databases. Each test sets up its own account, delivers mail through the service, and
 * lets a pass or the background work fetch it. The checks then look at stored bodies and
 * attachments, often after a restart, an injected failure or a lack of room. Work that goes on in
 * the background is awaited by polling, since no promise for it reaches the test.
 */
import { existsSync, statSync } from 'node:fs';
import { readdir, readFile, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import BetterSqlite3 from 'better-sqlite3';
import { deserializeResult, ok } from 'corvane-err-utils';
import { listMail, openPage, startSyncedAccount, unwrap } from 'corvane-testing/node';
import { expect, it, vi } from 'vitest';
import type { OfflineCacheSettings } from '#common/bridge/offlineCacheSettings.ts';
import { clearLocalData } from '../../clearCache/clearLocalData.ts';
import { buildSignedAttachmentUri } from '../attachment/index.ts';
import { createStorePaths } from '../resourceContentStore/storeFiles.ts';
import { offlineStorageWriteScope } from '../scheduler/index.ts';
import { AppConfigKey, getDesktopOfflineModeGrayStorageKey } from '../storage/index.ts';
import { millisecondsPerDay } from './cacheRange.ts';
import { defaultOfflineCacheSettings } from './settingsStore.ts';

/**
 * Adds helpers to the account itself instead of wrapping it, so that "await using" in the tests
 * still disposes the account. The helpers read its runtime and instance on each call, and so use
 * what it holds at that time, also after a restart of the client.
 */
async function setUp() {
  const account = await startSyncedAccount();
  const { email, service } = account;
  const page = () => openPage(account.runtime.bridge);
  const uriOf = (mailId: string, attachmentId: string) =>
    buildSignedAttachmentUri({ mailId, accountId: email, attachmentId, name: 'file' });
  async function getCache() {
    const cache = await account.instance.offlineCache.getAttachmentCache();
    if (!cache) throw new Error('The offline cache is off.');
    return cache;
  }
  const find = async (mailId: string, attachmentId: string) =>
    unwrap(await account.instance.mailClient.findMailWithAttachment({ mailId, attachmentId }));

  return Object.assign(account, {
    page,
    uriOf,
    find,
    getCache,
    // Delivers a mail and waits until the client has caught up. The given fields override the
    // defaults, and the body stays "Silt" unless a test needs another. Attachment ids count from
    // 1, files before pictures: two files and one picture get 1, 2 and 3.
    async receive(mail: Partial<Parameters<typeof service.control.receiveMail>[0]> = {}) {
      const defaults = { from: { email: 'a@b.example' }, subject: 'Survey', body: '<p>Silt</p>' };
      const mailId = service.control.receiveMail({ email, ...defaults, ...mail });
      await account.instance.sync.catchUp();
      return mailId;
    },
    // Starting the background work comes first, because the pass depends on it to run. A failed
    // pass throws here, so tests that expect a failure call run on the cache directly.
    async runPass() {
      account.runtime.startBackgroundWork();
      unwrap(await account.instance.offlineCache.run());
    },
    // Changes apply to the defaults, not to the settings in force. A second call therefore resets
    // whatever an earlier one changed and this one leaves out.
    replaceSettings: (changes: Partial<OfflineCacheSettings>) =>
      page().offlineCacheSettings.replace({
        accountId: email,
        settings: { ...defaultOfflineCacheSettings, ...changes },
      }),
    cachedBody: (mailId: string) =>
      unwrap(account.instance.mailClient.findLocalOneByItemId(mailId))?.bodyHTML,
    download: async (mailId: string, id: string) =>
      deserializeResult(await page().downloadFile.downloadAttachment(email, uriOf(mailId, id))),
    // Opens the content as a reader would and reads it to the end, so that an entry without
    // readable bytes doesn't count as stored. The kind follows from the content id, which marks a
    // picture shown within the mail.
    async isStored(mailId: string, id: string) {
      const found = await find(mailId, id);
      const resourceKind = found.attachment.contentId ? 'inline-resource' : 'attachment';
      const opened = unwrap(await (await getCache()).open({ ...found, resourceKind }));
      return opened.status === 'ready' && (await buffer(opened.stream)).length > 0;
    },
  });
}

it('opens a mail with its picture and its saved attachment after a restart without the service', async () => {
  await using account = await setUp();
  const mailId = await account.receive({
    fileNames: ['kept.txt', 'b.txt'],
    pictureNames: ['a.png'],
  });
  await account.runPass();
  unwrap(await account.download(mailId, '1'));
  // Storing goes on after the download has returned. Stopping the service before it is done would
  // leave nothing to open offline.
  await expect.poll(() => account.isStored(mailId, '1')).toBe(true);
  // These two arrive after the pass. They show that background work also fetches the picture of a
  // new mail and the text of a draft.
  const later = await account.receive({ pictureNames: ['later.png'] });
  await expect.poll(() => account.isStored(later, '1')).toBe(true);
  const draftId = await account.receive({ folderId: '5', body: '<p>Half written</p>' });
  await expect.poll(() => account.cachedBody(draftId)).toContain('Half written');
  await account.stopService();
  await account.restartClient();

  expect(unwrap(await account.client.request('MailLoadMail', { mailId })).data?.body).toContain(
    'Silt',
  );
  // Two files come before the picture, so its id is 3.
  const picture = await account.runtime.system.loadImage(account.uriOf(mailId, '3'));
  // A PNG file starts with one byte outside ASCII, followed by these three letters, hence the
  // range from 1 to 4.
  expect('stream' in picture && (await buffer(picture.stream)).toString('latin1', 1, 4)).toBe(
    'PNG',
  );
  const saved = unwrap(await account.download(mailId, '1'));
  expect(await readFile(saved.downloadedFilePath ?? '', 'utf8')).toBe('kept.txt');
  // The second file was not downloaded while the service ran, so there is no copy to fall back on.
  expect((await account.download(mailId, '2')).isErr()).toBe(true);

  await clearLocalData(account.runtime.stores, account.runtime.accounts);
  expect(existsSync(join(dirname(account.paths.mailDbPath), 'cache/resource-content'))).toBe(false);
});

it('keeps text, pictures and attachments of mail that was moved or listed anew', async () => {
  await using account = await setUp();
  // Twenty days is within the default range, so the pass takes both mails.
  const date = Date.now() - 20 * millisecondsPerDay;
  const content = { date, pictureNames: ['a.png'], fileNames: ['kept.txt'] };
  const mailId = await account.receive(content);
  const other = await account.receive(content);
  await account.runPass();
  unwrap(await account.download(mailId, '1'));
  await expect.poll(() => account.isStored(mailId, '1')).toBe(true);

  const move = { op: 'move', mails: JSON.stringify([mailId]), argument: '1' } as const;
  // The move is made by another client, so this one learns of it through its sync.
  unwrap(await account.remote.request('MailOperateMails', move));
  await account.instance.sync.catchUp();
  const sent = await listMail(account.client, { folderId: '1' });
  // The mail has a new id in its new folder, so it has to be found by its subject.
  const moved = sent.dataList.find(({ subject }) => subject === 'Survey')?.mailId ?? '';
  expect(moved).not.toBe(mailId);
  await expect.poll(() => account.cachedBody(moved)).toContain('Silt');
  await expect.poll(() => account.isStored(moved, '1')).toBe(true);
  // With one file in the mail, the picture has the id 2.
  expect(await account.isStored(moved, '2')).toBe(true);

  // A full sync lists the mail anew under the same id, and the other mail has to have its text
  // afterwards.
  account.service.control.forceFullSync({ email: account.email });
  await account.instance.sync.catchUp();
  await expect.poll(() => account.cachedBody(other)).toContain('Silt');
});

it('follows the settings: fetches what they cover, and drops bodies and files but never rows', async () => {
  await using account = await setUp();
  const { email, cachedBody, isStored, runPass, replaceSettings } = account;
  const date = Date.now() - 40 * millisecondsPerDay;
  const old = await account.receive({ date, pictureNames: ['a.png'] });
  const recent = await account.receive({ pictureNames: ['a.png'] });
  await runPass();
  // Forty days is beyond the default range, so the first pass leaves that body out and takes the
  // recent one.
  expect([cachedBody(old), cachedBody(recent)]).toEqual([undefined, '<p>Silt</p>']);

  await replaceSettings({ timeRange: 60 });
  // No pass is requested here: the wider range alone has to set off the fetching.
  await expect.poll(() => isStored(old, '1')).toBe(true);
  await runPass();
  const listInbox = async () =>
    (await listMail(account.client, { folderId: '2' }, { length: 500 })).dataList.length;
  const listed = await listInbox();

  await replaceSettings({ timeRange: 7 });
  await runPass();
  expect([cachedBody(old), await isStored(old, '1')]).toEqual([undefined, false]);
  expect([cachedBody(recent), await isStored(recent, '1')]).toEqual(['<p>Silt</p>', true]);
  // Narrowing the range to 7 days drops the body and the picture of the old mail, but the list
  // must stay as long as it was.
  expect(await listInbox()).toBe(listed);

  // The refused value must not reach the store. After the restart, the settings are read from
  // there and still say 7.
  expect(await replaceSettings({ timeRange: -1 })).toMatchObject({ isErr: true });
  await account.restartClient();
  const loaded = unwrap(deserializeResult(await account.page().offlineCacheSettings.load(email)));
  expect(loaded.settings.timeRange).toBe(7);
  expect(loaded.folders.map(({ id }) => id)).toContain('2');

  const { systemStorage } = account.runtime.stores;
  unwrap(await account.instance.refreshOfflineModeGray());
  // With the account's switch off, the settings fragment answers with an error before it asks for
  // the instance.
  unwrap(systemStorage.setSystemConfig(getDesktopOfflineModeGrayStorageKey(email), false));
  expect(await account.page().offlineCacheSettings.load(email)).toMatchObject({
    value: { code: 'desktop_offline_settings_unavailable' },
  });
});

it('gives the disk space of dropped mail back, taking little for that, although a mail fails', async () => {
  await using account = await setUp();
  const date = Date.now() - 40 * millisecondsPerDay;
  // The search index has the text only.
  const body = `<p>Silt</p><!--${'x'.repeat(5_000_000)}-->`;
  const mailIds = [];
  // The old mails are received before the recent ones, so their bodies lie further to the front of
  // the database file.
  for (let count = 0; count < 5; count++) mailIds.push(await account.receive({ date, body }));
  await account.replaceSettings({ timeRange: 60 });
  await account.runPass();
  // These have to move to the front of the file.
  for (let count = 0; count < 3; count++) {
    const recent = await account.receive({ body });
    await expect.poll(() => account.cachedBody(recent)).toBeDefined();
  }
  // Closing the database writes all of it into the file.
  await account.restartClient();
  const { mailDbPath } = account.paths;
  const getMegabytes = (path = mailDbPath) => statSync(path).size / 2 ** 20;
  // Eight bodies of 5,000,000 bytes make about 38 MB as counted here. This shows that the file had
  // grown before the cleanup.
  expect(getMegabytes()).toBeGreaterThan(35);
  // The trigger makes each update of the fifth old mail fail, so its body can't be dropped. The
  // cleanup has to carry on with the others, and the pass must still succeed.
  new BetterSqlite3(mailDbPath)
    .exec(`CREATE TRIGGER full BEFORE UPDATE ON StorageMail WHEN OLD.itemId = '${mailIds[4]}'
      BEGIN SELECT RAISE(ABORT, 'The disk is full'); END`)
    .close();

  await account.replaceSettings({ timeRange: 7 });
  await account.runPass();
  expect(account.cachedBody(mailIds[0] ?? '')).toBeUndefined();
  // Four of the eight bodies can go, which leaves about 19 MB. A file that was cleaned but not
  // shrunk would stay above 35.
  expect(getMegabytes()).toBeLessThan(30);
  // Moving the remaining pages also writes to the log beside the database. Its limit keeps the
  // cleanup from needing much extra space on a disk that may be nearly full.
  expect(getMegabytes(`${mailDbPath}-wal`)).toBeLessThan(20);
});

it('stores neither oversized nor protected content, and goes past a missing picture', async () => {
  await using account = await setUp();
  const pictureNames = ['a.png', 'b.png'];
  // The service uses a file's name as its content, so these files have 7 and 8 bytes. The limit of
  // 8 is exclusive and admits just the first.
  const mailId = await account.receive({ fileNames: ['7-bytes', '8--bytes'], pictureNames });
  await account.replaceSettings({ attachmentPolicy: { mode: 'limited', maxByteSizeExclusive: 8 } });
  const cache = await account.getCache();
  const small = { ...(await account.find(mailId, '1')), resourceKind: 'attachment' } as const;
  const { mail, attachment } = small;
  expect(cache.canCache(small)).toBe(true);
  expect(cache.canCache({ ...small, ...(await account.find(mailId, '2')) })).toBe(false);
  // The metadata describes the small file, but the real size is 8. The cache has to judge by the
  // size of the file it is given.
  expect(
    await cache.cacheFile({ metadata: small, filePath: 'larger', contentHash: '', byteSize: 8 }),
  ).toEqual(ok({ status: 'skipped' }));

  unwrap(await account.download(mailId, '1'));
  await expect.poll(() => account.isStored(mailId, '1')).toBe(true);
  const confidential = { ...mail, extendHeaders: { 'x-tervix-confidentiality-mail': '1' } };
  const encrypted = { ...attachment, extHeaders: { 'x-tervix-attachment-crypto-key-id': 'k' } };
  // The attachment is already stored by now. Marking the mail or the attachment as protected must
  // both refuse new copies and hide the existing one.
  for (const changes of [{ mail: confidential }, { attachment: encrypted }]) {
    expect(cache.canCache({ ...small, ...changes })).toBe(false);
    expect(await cache.open({ ...small, ...changes })).toEqual(ok({ status: 'miss' }));
  }

  const getStream = account.instance.getMailAttachmentContentStream;
  const storedPictures = () => Promise.all(['3', '4'].map((id) => account.isStored(mailId, id)));
  // Makes one attachment request fail and then caches both pictures of the mail, so the kind of
  // failure decides what happens to the second picture.
  const cachePictures = (status: number) => {
    account.service.control.failNext({ request: '/v1/attachment', failure: { status } });
    return cache.cacheMailInlineResources(mail, getStream);
  };
  // Succeeds without storing anything for a confidential mail, which the check for two missing
  // pictures below confirms.
  unwrap(await cache.cacheMailInlineResources(confidential, getStream));
  // A server error ends the whole call, so the second picture isn't stored either. A 404 concerns
  // one picture: it is reported among the failures, and the other is stored.
  expect((await cachePictures(500)).value).toMatchObject({
    code: 'http:500',
    resourceFailures: [],
  });
  expect(await storedPictures()).toEqual([false, false]);
  expect(unwrap(await cachePictures(404)).failures).toMatchObject([{ code: 'http:404' }]);
  expect(await storedPictures()).toEqual([false, true]);
});

it('goes past a mail or picture that cannot be fetched, and reports the pass as failed', async () => {
  await using account = await setUp();
  const { mailClient, offlineCache } = account.instance;
  const pending: string[] = [];
  for (const name of ['a.png', 'b.png', 'c.png']) {
    pending.push(await account.receive({ pictureNames: [name] }));
  }
  await account.runPass();
  // Lets the catch-up for the new mail end, which would fetch the bodies as well.
  await sleep(1500);
  await account.runPass();

  // The first passes have fetched everything, so the bodies are dropped to give the next pass
  // something to do.
  for (const mailId of pending) unwrap(mailClient.dropMailBody(mailId));
  account.service.control.failNext({ request: '/v1/mail/detail', failure: { status: 400 } });
  expect((await offlineCache.run()).isErr()).toBe(true);
  // One of three requests is refused. The two other bodies must be there although the pass as a
  // whole reports an error, and the next pass gets the third.
  expect(pending.filter(account.cachedBody)).toHaveLength(2);
  unwrap(await offlineCache.run());

  const { content } = createStorePaths(dirname(account.paths.mailDbPath));
  // Removing the files behind the store's back forces the pass to fetch the pictures again.
  for (const name of await readdir(content)) await rm(join(content, name));
  // Twice, because a request over a kept connection is repeated.
  account.service.control.failNext({
    request: '/v1/attachment',
    failure: 'cutConnection',
    times: 2,
  });
  expect((await offlineCache.run()).isErr()).toBe(true);
  const stored = await Promise.all(pending.map((mailId) => account.isStored(mailId, '1')));
  expect(stored).toContain(true);
});

it('tries a missing picture again in the next full pass, not at every change', async () => {
  await using account = await setUp();
  await account.runPass();
  const { control } = account.service;
  const countRequests = () => control.countRequests({})['/v1/attachment'] ?? 0;
  // Counted after a first pass, so requests for mail that was there before don't distort the
  // comparison.
  const before = countRequests();
  control.failNext({ request: '/v1/attachment', failure: { status: 404 } });
  const missing = await account.receive({ pictureNames: ['a.png'] });
  // One more request is the attempt that gets the 404.
  await expect.poll(countRequests).toBe(before + 1);
  for (const name of ['b.png', 'c.png']) {
    const later = await account.receive({ pictureNames: [name] });
    // Each new mail sets off background work that could also try the missing picture. It must
    // still be absent after both, although the service would deliver it now. The full pass
    // afterwards fetches it.
    await expect.poll(() => account.isStored(later, '1')).toBe(true);
  }
  expect(await account.isStored(missing, '1')).toBe(false);
  unwrap(await account.instance.offlineCache.run());
  expect(await account.isStored(missing, '1')).toBe(true);
});

it('pauses its writes on a full disk while reading goes on, and resumes when there is room', async () => {
  // The page limit set below holds for one connection, not for the database file. The spy records
  // the objects on which exec is called, which gives the test the client's own connection.
  const exec = vi.spyOn(BetterSqlite3.prototype, 'exec');
  await using account = await setUp();
  const connection = (exec.mock.contexts as BetterSqlite3.Database[]).find(
    ({ name }) => name === account.paths.mailDbPath,
  );
  exec.mockRestore();
  const body = `<p>${'Long '.repeat(50_000)}</p>`;
  const mailId = await account.receive({ body, pictureNames: ['a.png'] });
  const savedTogether = await account.receive();
  // Indexing writes to storage too, so it has to end before the database can no longer grow.
  await account.instance.localMailSearch.whenIndexed();
  // VACUUM removes the free pages. SQLite doesn't lower the limit below the current size, so
  // asking for 1 freezes the file at that size, and a write that needs another page fails as on a
  // full disk.
  connection?.exec('VACUUM; PRAGMA max_page_count = 1');

  const { scheduler } = account.runtime;
  // Not awaited yet, because the pass can't end before its writes are resumed.
  const pass = account.runPass();
  const paused = { running: [], pausedScopes: [{ reason: 'storage-space-exhausted' }] };
  await expect.poll(scheduler.getSnapshot).toMatchObject(paused);
  // Mail and picture still have to open while the writes are paused. The body comes from the
  // service, as none is stored yet.
  expect(unwrap(await account.client.request('MailLoadMail', { mailId })).data?.body).toBe(body);
  expect(await account.runtime.system.loadImage(account.uriOf(mailId, '1'))).toHaveProperty(
    'stream',
  );
  // The short mail would need little space, but it is not saved either while the scope is paused.
  expect([mailId, savedTogether].map(account.cachedBody)).toEqual([undefined, undefined]);

  connection?.exec('PRAGMA max_page_count = 1000000');
  // Room alone doesn't end the pause at once. The retry lets the waiting pass go on, and that same
  // pass then stores everything.
  scheduler.allowOneRetry(offlineStorageWriteScope);
  await pass;
  expect(scheduler.getSnapshot().pausedScopes).toEqual([]);
  expect([account.cachedBody(mailId), await account.isStored(mailId, '1')]).toEqual([body, true]);
  expect(account.cachedBody(savedTogether)).toBe('<p>Silt</p>');
});

it('keeps to the mail of the last days on a nearly full disk, and fetches the rest once there is room', async () => {
  await using account = await setUp();
  // Room for recent mail remains, so the cache is limited rather than stopped.
  account.cacheRoom.delete('allMail');
  const old = await account.receive({ date: Date.now() - 20 * millisecondsPerDay });
  const recent = await account.receive();
  await account.runPass();
  // Twenty days is within the settings, so it's the lack of room that keeps the old body out.
  expect([old, recent].map(account.cachedBody)).toEqual([undefined, '<p>Silt</p>']);

  account.cacheRoom.add('allMail');
  // The new mail sets off work, which checks the room again and then also fetches the old body.
  await account.receive();
  await expect.poll(() => account.cachedBody(old)).toBe('<p>Silt</p>');
});

it('cleans up when that is overdue, although a full disk holds up the pass', async () => {
  await using account = await setUp();
  const { accountRepository, openUserStorage } = account.runtime.stores;
  const { relativeDataPath = '' } =
    unwrap(await accountRepository.findByEmail(account.email)) ?? {};
  const userStorage = unwrap(await openUserStorage(relativeDataPath));
  // Puts the time of the cleanup far in the past, which makes the next one overdue. The storage is
  // closed again before the client restarts.
  unwrap(await userStorage.setAppConfig(AppConfigKey.OfflineCleanupAt, '1'));
  await userStorage.close();
  // No extent has room now, so the pass has to wait.
  account.cacheRoom.clear();
  await account.restartClient();
  account.runtime.startBackgroundWork();
  const getCleanup = async () => (await account.instance.offlineCache.getState())?.cleanup;
  // The test doesn't request or await a pass, which would be held up. The cleanup has to complete
  // on its own.
  await expect.poll(getCleanup).toMatchObject({ status: 'completed' });
});
