/*
 * Checks in a real browser that local backups survive a restart, stay apart per email address, and
 * are encrypted where they must be. The tests work on actual IndexedDB databases, whose names
 * derive from the address, so a random address gives a test a database of its own. A second
 * storage for the same address plays the part of a restarted application: it shares the disk with
 * the first one, but not its memory of which files are already copied. Where the stored form
 * itself matters, a test goes beneath the encrypting layer, or opens the database directly. Only
 * the bridge to the main process is replaced.
 */
import type { FormBackup, MailBackup } from 'corvane-core-sdk';
import { ok, serializeResult } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/browser';
import { expect, it, onTestFinished, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import {
  buildDownloadAttachmentSchemeUri,
  parseDownloadAttachmentSchemeUri,
} from '#common/customProtocol/index.ts';
import { deletePageState } from '../accounts/deletePageState.ts';
import { createIndexedDbBackupStorage } from './createIndexedDbBackupStorage.ts';
import { createLockedDrafts } from './createLockedDrafts.ts';
import { repairLegacyDraftItem, withLegacyAttachmentUriRepair } from './legacyDraftRepair.ts';
import { rememberMainEmail, sharesBackups } from './mainEmails.ts';
import { openDraftStorage } from './openBackupStorages.ts';
import { protectEncryptedDrafts, protectForms } from './protectBackups.ts';

/**
 * Each call makes a new Blob, and the storage compares contents by identity: `{ ...draft }` keeps
 * the same file, while a second call counts as a changed one. The byte 200 alone is not valid
 * UTF-8, so a detour through text would show.
 */
const createDraft = (content: string, contentType = 'html') =>
  ({
    id: 'draft',
    sendMailData: { body: { content, contentType } },
    localFiles: [{ id: 'file', content: new Blob([new Uint8Array([0, 200])]) }],
  }) as MailBackup;

/**
 * Resolves with the event, so callers read `result` from the request afterwards. It waits for the
 * request only, not for the commit of its transaction.
 */
const settled = (request: IDBRequest) =>
  new Promise((resolve, reject) => {
    request.onsuccess = resolve;
    request.onerror = reject;
  });

/** Opens a new address's storage, and tells the name of its database. */
async function openNewStorage() {
  const email = `${crypto.randomUUID()}@x.example`;
  const known = new Set((await indexedDB.databases()).map(({ name }) => name));
  const openStorage = () => createIndexedDbBackupStorage<MailBackup>('drafts', email);
  // A storage opens its database on first use, so this call is what creates it. The name is a hash
  // of the address and can only be found by comparing the databases before and after.
  unwrap(await openStorage().list());
  const name = (await indexedDB.databases()).find((one) => !known.has(one.name))?.name ?? '';
  return { name, openStorage };
}

it('keeps drafts per email address, with their files, and reports what it cannot store', async () => {
  const email = `${crypto.randomUUID()}@x.example`;
  const storage = createIndexedDbBackupStorage<MailBackup>('drafts', email);
  const onChange = vi.fn();
  storage.subscribe(onChange);
  unwrap(await storage.set(createDraft('Hello')));
  // A function can't be cloned into IndexedDB, so `put` throws. That isn't one of the lost
  // connection errors, and the storage returns the error without a retry.
  const unstorable = Object.assign(createDraft('Lost'), { callback: () => undefined });
  expect((await storage.set(unstorable)).isErr()).toBe(true);
  // Listeners run after a committed write of an item: two calls of `set`, one of which failed,
  // make one notification.
  expect(onChange).toHaveBeenCalledOnce();

  const reopened = withLegacyAttachmentUriRepair(
    createIndexedDbBackupStorage<MailBackup>('drafts', email),
    (item) => item,
  );
  expect(unwrap(await reopened.get('draft'))).toMatchObject({
    sendMailData: { body: { content: 'Hello' } },
    localFiles: [{ content: new Uint8Array([0, 200]) }],
  });
  expect(
    unwrap(await createIndexedDbBackupStorage<MailBackup>('drafts', `other-${email}`).list()),
  ).toEqual([]);

  // Deleted through one storage and looked up through the other, so the answer comes from the
  // disk. A missing draft is an error with its own code, not an empty success.
  unwrap(await storage.delete('draft'));
  expect((await reopened.get('draft')).value).toMatchObject({
    code: 'INDEXEDDB_DRAFT_STORAGE_NOT_FOUND',
  });
});

it('finds the drafts of a locked account that has signed in with an alias', async () => {
  const name = crypto.randomUUID();
  const [accountId, mainEmail] = [`${name}-alias@x.example`, `${name}@x.example`];
  rememberMainEmail(accountId, mainEmail);
  unwrap(await openDraftStorage(accountId, mainEmail).set(createDraft('Hello')));
  const drafts = createLockedDrafts(() => false);
  // Both fields hold the alias. What `follow` receives doesn't name the main address, under which
  // the draft was stored.
  const account = { accountId, email: accountId, displayName: '', avatarAddr: '', displayOrder: 0 };
  drafts.follow([{ ...account, status: 'reauth_required' }]);
  await expect.poll(drafts.value.getValue).toMatchObject([{ mails: [{ id: 'draft' }] }]);
  // Removing one of the two must not delete them.
  for (const id of [accountId, mainEmail]) {
    expect(sharesBackups(id, [accountId, mainEmail])).toBe(true);
    expect(sharesBackups(id, [id, `other-${mainEmail}`])).toBe(false);
  }
  deletePageState(accountId);
  // The random name is part of both addresses, so one search covers a key that contains either.
  expect(Object.keys(localStorage).join()).not.toContain(name);
});

it('takes over what an older version has stored, with its files', async () => {
  const { name, openStorage } = await openNewStorage();
  // This also ends the storage that `openNewStorage` has used: it sees a version change to null
  // and refuses to connect again. The test needs a new one from `openStorage` below.
  await settled(indexedDB.deleteDatabase(name));
  const opening = indexedDB.open(name, 1);
  // Version 1 has no store for files, whose bytes lie within the item. The upgrade to version 2
  // adds that store and leaves the items as they are, so `get` has to fall back to the content in
  // the item.
  opening.onupgradeneeded = () => opening.result.createObjectStore('drafts', { keyPath: 'id' });
  await settled(opening);
  const old = opening.result.transaction('drafts', 'readwrite').objectStore('drafts');
  await settled(old.put(createDraft('Hello')));
  // This connection doesn't react to a version change, so leaving it open would block the upgrade.
  opening.result.close();

  const storage = openStorage();
  const draft = unwrap(await storage.get('draft'));
  const localFiles = [{ content: new Uint8Array([0, 200]) }];
  expect(draft).toMatchObject({ sendMailData: { body: { content: 'Hello' } }, localFiles });
  // The draft now carries the bytes that `get` has read. This write moves them to the file store
  // and strips them from the item, so the next `get` takes the other path.
  unwrap(await storage.set({ ...draft, savedTime: 2 }));
  expect(unwrap(await storage.get('draft'))).toMatchObject({ savedTime: 2, localFiles });
});

it('keeps the bytes of a file that has become unreadable, and none without their item', async () => {
  const { name, openStorage } = await openNewStorage();
  const draft = createDraft('Hello');
  unwrap(await openStorage().set(draft));
  // A new storage remembers no content for the file. It must still list the file's key as wanted,
  // or the copying step would delete the bytes. The second round repeats this once the storage has
  // a record of its own.
  const storage = openStorage();
  const changed = [{ id: 'file', keepsStoredContent: true }] as MailBackup['localFiles'];
  for (const savedTime of [2, 3]) {
    unwrap(await storage.set({ ...draft, savedTime, localFiles: changed }));
    expect(unwrap(await storage.get('draft'))).toMatchObject({
      savedTime,
      localFiles: [{ content: new Uint8Array([0, 200]) }],
    });
  }

  // As if the application had ended in mid-removal.
  const opening = indexedDB.open(name);
  await settled(opening);
  const database = opening.result;
  onTestFinished(() => database.close());
  await settled(database.transaction('drafts', 'readwrite').objectStore('drafts').clear());
  const countFiles = async () => {
    const request = database.transaction('files').objectStore('files').count();
    await settled(request);
    return request.result;
  };
  expect(await countFiles()).toBe(1);
  // The first write of a storage starts the removal of files without an item. Nothing waits for
  // that removal, hence the polling.
  unwrap(await openStorage().set({ ...draft, id: 'other', localFiles: [] }));
  await expect.poll(countFiles).toBe(0);
});

it('copies a file once, however often the text is written, and forgets it with its item', async () => {
  const email = `${crypto.randomUUID()}@x.example`;
  const storage = createIndexedDbBackupStorage<MailBackup>('drafts', email);
  const draft = createDraft('One');
  const put = vi.spyOn(IDBObjectStore.prototype, 'put');
  onTestFinished(() => put.mockRestore());
  unwrap(await storage.set(draft));
  // The first write makes two puts, one for the item and one for its file. The spy sits on the
  // prototype and sees both stores, so the single put expected next is the item's.
  put.mockClear();
  unwrap(await storage.set({ ...draft, savedTime: 2 }));
  expect(put).toHaveBeenCalledOnce();
  const content = new Uint8Array([0, 200]);
  expect(unwrap(await storage.get('draft'))).toMatchObject({
    savedTime: 2,
    localFiles: [{ content }],
  });

  unwrap(await storage.set({ ...draft, localFiles: [] }));
  unwrap(
    await storage.set({
      ...draft,
      localFiles: [{ ...draft.localFiles[0], content: undefined }],
    } as MailBackup),
  );
  // Files are found by item and id. Had the bytes outlived the write without files, they would
  // reappear here under the same id.
  expect(unwrap(await storage.get('draft')).localFiles[0]?.content).toBeUndefined();
});

it('stores a mail whole when the browser has deleted the data of the page', async () => {
  const storage = createIndexedDbBackupStorage<MailBackup>(
    'drafts',
    `${crypto.randomUUID()}@x.example`,
  );
  const draft = createDraft('One');
  unwrap(await storage.set(draft));
  let isCleared = false;
  const cleared = cdp()
    .send('Storage.clearDataForOrigin', { origin: location.origin, storageTypes: 'indexeddb' })
    .then(() => {
      isCleared = true;
    });
  // Some of these are under way as the connection closes.
  for (let savedTime = 2; !isCleared; savedTime += 1) {
    // Each write must succeed, even one that loses its connection, since the storage reconnects
    // and tries again up to three times.
    unwrap(await storage.set({ ...draft, savedTime }));
  }
  await cleared;
  // The loop counts up from 2, so a 1 can only come from this write. The Blob is still the same
  // one, yet it has to be copied again because the database is a new one.
  unwrap(await storage.set({ ...draft, savedTime: 1 }));
  expect(unwrap(await storage.get('draft'))).toMatchObject({
    savedTime: 1,
    localFiles: [{ content: new Uint8Array([0, 200]) }],
  });
});

/** Stands in for the main process. `protect` runs before each text is protected. */
function setUpTextProtection(protect: () => unknown = () => undefined) {
  const bridge = {
    async invoke(_namespace: string, method: string, parameters: string[]) {
      const text = parameters.at(-1) ?? '';
      // Returns before `protect` runs, so reading a backup neither waits for it nor counts as a
      // call. Base64 merely makes the text unrecognisable, and `btoa` accepts no characters above
      // U+00FF.
      if (method === 'unprotectText') return serializeResult(ok(atob(text)));
      await protect();
      return serializeResult(ok(btoa(text)));
    },
  };
  const original = Reflect.get(globalThis, 'NorVo');
  Reflect.set(globalThis, 'NorVo', bridge);
  onTestFinished(() => void Reflect.set(globalThis, 'NorVo', original));
}

it('keeps no text of an encrypted mail in the clear, and none at all once it is removed', async () => {
  let protecting = Promise.resolve();
  setUpTextProtection(() => protecting);
  const stored = createIndexedDbBackupStorage<MailBackup>(
    'drafts',
    `${crypto.randomUUID()}@x.example`,
  );
  const storage = protectEncryptedDrafts('ann@x.example', stored);
  const draft = createDraft('The lease ends in May');
  // Stored in the clear first, so that the encrypted write has something readable to replace.
  unwrap(await storage.set(draft));
  Object.assign(draft.sendMailData, { endToEndEncrypted: true, attachments: [] });

  unwrap(await storage.set(draft));
  const record = unwrap(await stored.get('draft'));
  expect(JSON.stringify(record)).not.toContain('lease');
  expect(unwrap(await storage.get('draft')).sendMailData).toEqual(draft.sendMailData);

  const storedForms = createIndexedDbBackupStorage<FormBackup>('forms', 'ann@x.example');
  const forms = protectForms('ann@x.example', storedForms);
  const texts = { form: '"The lease"', sent: '["The lease"]' };
  unwrap(await forms.set({ ...texts, id: 'note', savedTime: 1, localFiles: [] }));
  expect(JSON.stringify(unwrap(await storedForms.get('note')))).not.toContain('lease');
  expect(unwrap(await forms.get('note'))).toMatchObject(texts);

  // The mail is sent while its last backup is still being encrypted.
  const { promise, resolve } = Promise.withResolvers<void>();
  protecting = promise;
  const late = storage.set(draft);
  const removed = storage.delete('draft');
  // Gives a deletion that didn't wait for the encryption time to finish. The late write would then
  // bring the draft back, and the last list would show it.
  await stored.list();
  resolve();
  unwrap(await late);
  unwrap(await removed);
  expect(unwrap(await stored.list())).toEqual([]);
});

it('stores the files of an encrypted mail encrypted, and none in the clear any more', async () => {
  setUpTextProtection();
  const { name, openStorage } = await openNewStorage();
  const opening = indexedDB.open(name);
  await settled(opening);
  onTestFinished(() => opening.result.close());
  async function readStored(): Promise<string> {
    const request = opening.result.transaction('files').objectStore('files').getAll();
    await settled(request);
    const blobs = request.result.map((it) => (it instanceof Blob ? it : it.encrypted));
    return new Blob(blobs).text();
  }
  // More than one chunk.
  const bytes = new TextEncoder().encode('The lease ends in May. '.repeat(20_000));
  const plain = createDraft('Hello');
  plain.localFiles = [
    { id: 'large', content: new Blob([bytes]) },
    { id: 'empty', content: new Blob() },
    { id: 'saved', content: new Blob(['The lease']) },
  ] as MailBackup['localFiles'];
  const storage = protectEncryptedDrafts('ann@x.example', openStorage());
  unwrap(await storage.set(plain));
  // Proves that `readStored` can find the word at all, without which its absence later would mean
  // nothing.
  expect((await readStored()).includes('lease')).toBe(true);

  // The service deletes one of these after a while.
  const attachments = [
    { clientId: 'large', tempUrl: 'uploaded' },
    { clientId: 'saved', attachmentId: '1' },
  ] as MailBackup['sendMailData']['attachments'];
  const sendMailData = { ...plain.sendMailData, attachments, endToEndEncrypted: true };
  // The Blobs are unchanged, but protected files have other keys. The transaction that adds the
  // encrypted bytes also removes the plain ones.
  unwrap(await storage.set({ ...plain, sendMailData }));
  const stored = await readStored();
  expect(stored.length).toBeGreaterThan(0);
  expect(stored.includes('lease')).toBe(false);
  const { localFiles } = unwrap(await storage.get('draft'));
  // Unlike the matchers, `cmp` is quick with large arrays.
  const contents = localFiles.map(({ content }) => content);
  // Zero means equal, including the number of entries: the large and the empty file come back, and
  // the one with an `attachmentId` is no longer among them.
  expect(indexedDB.cmp(contents, [bytes, new Uint8Array()])).toBe(0);
});

it('keeps the text of an encrypted mail without its file key, and no file of a deleted one', async () => {
  let calls = 0;
  // Each backup protects its text first, and then the key of its file.
  setUpTextProtection(() => {
    calls += 1;
    if (calls === 2) throw new Error('No key');
    // Calls 1 and 2 belong to the first backup, 3 and 4 to the second. Here the draft vanishes
    // while its file is being encrypted, and the storage must notice that before it writes the
    // bytes.
    if (calls === 4) void stored.delete('draft');
  });
  const { name, openStorage } = await openNewStorage();
  const stored = openStorage();
  const storage = protectEncryptedDrafts('ann@x.example', stored);
  const draft = createDraft('Hello');
  Object.assign(draft.sendMailData, { endToEndEncrypted: true });
  expect((await storage.set(draft)).isErr()).toBe(true);
  const read = unwrap(await storage.get('draft'));
  expect(read.sendMailData).toEqual(draft.sendMailData);
  expect(read.localFiles).toEqual([{ id: 'file' }]);

  unwrap(await storage.set(draft));
  // Makes sure that the deletion has really struck during the file's step; otherwise an empty
  // store would prove little.
  expect(calls).toBe(4);
  const opening = indexedDB.open(name);
  await settled(opening);
  onTestFinished(() => opening.result.close());
  const count = opening.result.transaction('files').objectStore('files').count();
  await settled(count);
  expect(count.result).toBe(0);
});

it('adds the account to attachment URIs that name none, in HTML bodies only', () => {
  const file = { mailId: '2_1', attachmentId: '1', name: 'a.png' };
  const html = [file, { ...file, accountId: 'bob@x.example' }]
    .map((one) => `<img src="${buildDownloadAttachmentSchemeUri(one).replaceAll('&', '&amp;')}">`)
    .join('');

  const { content } = repairLegacyDraftItem('ann@x.example', createDraft(html)).sendMailData.body;
  const { images } = new DOMParser().parseFromString(content, 'text/html');
  expect([...images].map(({ src }) => unwrap(parseDownloadAttachmentSchemeUri(src)))).toEqual([
    { ...file, accountId: 'ann@x.example' },
    { ...file, accountId: 'bob@x.example' },
  ]);

  const plain = createDraft(html, 'text');
  // Checks for the same object, not an equal one: a text body is passed through untouched, even if
  // it contains such a URI.
  expect(repairLegacyDraftItem('ann@x.example', plain)).toBe(plain);
});
