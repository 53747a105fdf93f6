/*
 * Runs the content store on a real temporary directory and mail database, so that the tests can
 * inspect the files on disk as well as the results. Each test calls setUp, which creates a fresh
 * account directory and registers its removal. The tests cover content shared by several
 * references, puts that must leave the stored version alone, repair after files have changed
 * behind the store's back, and the deletion of a removed account's files.
 */
import { mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PassThrough, Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { GlobalErrCode } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { expect, it, onTestFinished } from 'vitest';
import { initializeOfflineCacheStore } from '../offlineCache/initializeOfflineCacheStore.ts';
import { createMailItemStorage } from '../storage/mailDb/createMailItemStorage.ts';
import { removeRegisteredResourceContent } from './index.ts';
import { calculateStreamHash, createStorePaths } from './storeFiles.ts';

/**
 * A fingerprint of undefined falls back to 'f', so read can pass its optional argument straight on
 * and still match what put has stored.
 */
const version = (referenceId: string, sourceFingerprint = 'f') => ({
  referenceId,
  sourceFingerprint,
  contentFormat: 'v1',
});

async function setUp() {
  const accountRootPath = await mkdtemp(join(tmpdir(), 'corvane-store-'));
  const mailDbPath = join(accountRootPath, 'mail.db');
  const storage = unwrap(createMailItemStorage(mailDbPath));
  onTestFinished(async () => {
    // The database is closed before its directory goes, because some platforms refuse to delete a
    // file that is still open.
    await storage.close();
    await rm(accountRootPath, { recursive: true });
  });
  const store = unwrap(await initializeOfflineCacheStore(accountRootPath, storage));
  const paths = createStorePaths(accountRootPath);
  return {
    store,
    paths,
    account: { accountRootPath, mailDbPath },
    files: () => readdir(paths.content),
    // A stored file is named after the SHA-256 of its content, so hashing the text gives its path
    // without asking the store.
    pathOf: async (content: string) =>
      join(paths.content, await calculateStreamHash(Readable.from([content]))),
    // The length of a string equals its byte size only for ASCII text, which is what these tests
    // put. The changes are spread last, so a test can override any field.
    put: (id: string, content: string, changes: Partial<Parameters<typeof store.put>[0]> = {}) =>
      store.put({
        resource: version(id),
        source: Readable.from([content]),
        expectedByteSize: content.length,
        signal: new AbortController().signal,
        ...changes,
      }),
    async read(id: string, fingerprint?: string) {
      const found = unwrap(await store.lookup(version(id, fingerprint)));
      return found.status === 'ready' ? text(found.stream) : undefined;
    },
  };
}

it('stores equal content once, for as long as a reference uses it', async () => {
  const { store, put, read, files } = await setUp();
  for (const id of ['a', 'b']) unwrap(await put(id, 'same'));
  expect(await files()).toHaveLength(1);
  expect(await read('a', 'another fingerprint')).toBeUndefined();
  unwrap(await store.removeStoredReference('a'));
  expect([await read('a'), await read('b')]).toEqual([undefined, 'same']);
  // This was the last reference to 'same', so its file goes when 'b' gets new content, and only
  // the file of 'changed' is left.
  unwrap(await put('b', 'changed'));
  expect([await read('b'), (await files()).length]).toEqual(['changed', 1]);
  unwrap(await store.removeStoredReference('b'));
  expect(await files()).toEqual([]);
});

it('keeps the stored version when a put is wrong, fails or is aborted', async () => {
  const { put, read, paths } = await setUp();
  unwrap(await put('a', 'kept'));
  // Neither stream ever delivers data: the stalled one can end only through its abort signal after
  // 5 ms, the failing one is destroyed once all puts have started.
  const [failing, stalled] = [new PassThrough(), new PassThrough()];
  // The third put announces 4 bytes for the 3 of 'new', and the fourth asks for a digest that
  // 'new' doesn't have. Their streams finish normally, so it is the check afterwards that refuses
  // them, with a different code.
  const puts = [
    put('a', 'new', { source: stalled, signal: AbortSignal.timeout(5) }),
    put('a', 'new', { source: failing }),
    put('a', 'new', { expectedByteSize: 4 }),
    put('a', 'new', { expectedContentHash: '0'.repeat(64) }),
  ];
  failing.destroy(new Error('cut while waiting'));
  const failed = { value: { code: GlobalErrCode.DESKTOP_RESOURCE_CONTENT_STAGE_FAILED } };
  const invalid = {
    value: { code: GlobalErrCode.DESKTOP_RESOURCE_CONTENT_STAGED_CONTENT_INVALID },
  };
  expect(await Promise.all(puts)).toMatchObject([failed, failed, invalid, invalid]);
  // The empty directory shows that all four attempts have removed their staging files.
  expect([await read('a'), await readdir(paths.partial)]).toEqual(['kept', []]);
});

it('misses a truncated file, and reconciles what a crash has left', async () => {
  const { store, put, read, paths, pathOf, files } = await setUp();
  for (const id of ['lost', 'short', 'whole']) unwrap(await put(id, id));
  await rm(await pathOf('lost'));
  // Two bytes now stand where the manifest has five, which is enough for a lookup to miss.
  await writeFile(await pathOf('short'), 'sh');
  await writeFile(await pathOf('orphan'), 'orphan');
  await writeFile(join(paths.partial, 'half'), '');
  expect(await read('short')).toBeUndefined();

  // Reconciling drops the row of 'lost', whose file is gone, and the file of 'orphan', which no
  // row names. The row of 'short' stays, as its file still exists, so two of the three files
  // remain.
  expect(unwrap(await store.reconcile())).toEqual({ cleanupFailures: [] });
  const [page] = await Array.fromAsync(store.pages());
  expect(page?.value).toMatchObject([{ referenceId: 'short' }, { referenceId: 'whole' }]);
  expect([(await files()).length, await readdir(paths.partial)]).toEqual([2, []]);

  // With this directory gone, clear has one failure to report but must still delete the content.
  await rm(paths.partial, { recursive: true });
  expect(unwrap(await store.clear()).cleanupFailures).toHaveLength(1);
  expect(await files()).toEqual([]);
});

it('deletes only the files of a removed account that match its manifest', async () => {
  const { put, pathOf, files, account } = await setUp();
  for (const id of ['intact', 'altered']) unwrap(await put(id, id));
  // The new text has the same seven bytes in length, so the size check passes and only the digest
  // reveals the change.
  await writeFile(await pathOf('altered'), 'ALTERED');
  const mailDbPath = join(account.accountRootPath, 'damaged.db');
  // These 1200 bytes of text are no SQLite database, so the first call finds no manifest and must
  // leave both files.
  await writeFile(mailDbPath, 'no database '.repeat(100));
  unwrap(await removeRegisteredResourceContent({ ...account, mailDbPath }));
  expect(await files()).toHaveLength(2);
  unwrap(await removeRegisteredResourceContent(account));
  expect(await files()).toEqual([(await pathOf('altered')).slice(-64)]);
});
