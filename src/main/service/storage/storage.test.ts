/*
 * Runs the local stores against real files in a temporary directory, with a fresh root for each
 * test. Most tests write something, close and reopen the stores, and check what a later start of
 * the application would find; others damage or delete files in between. The open stores are shared
 * through one variable, so a test that closes them has to put newly opened ones in their place for
 * the final cleanup.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { deleteAccountRefreshToken } from '../../auth/refreshToken.ts';
import {
  ACCOUNT_TYPE,
  AppConfigKey,
  backUpAccountDatabase,
  getDesktopOfflineModeGrayStorageKey,
  getDeviceId,
  type LocalStores,
  loadSavedLoginData,
  openLocalStores,
  removeLocalMailData,
  resolveAccountDirectory,
  SystemConfigKey,
  type UserStorage,
} from './index.ts';

let root: string;
let stores: LocalStores;

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'stores-'));
  stores = await open();
});

afterEach(async () => {
  await stores.close();
  // The retries help where the system still holds a file for a moment after it was closed.
  await rm(root, { recursive: true, maxRetries: 10 });
});

function unwrap<T>(result: EitherResult<T>): T {
  if (result.isErr()) throw new Error(result.value.reason);
  return result.value;
}

/**
 * Without an argument the system store gives no key, so secrets go to the key file and the tests
 * stay away from the real secret store of the machine.
 */
async function open(getSystemKey: () => Promise<Buffer | undefined> = async () => undefined) {
  return unwrap(await openLocalStores(root, { getSystemKey }));
}

/**
 * The key source isn't carried over: a call without one goes back to the key file, whatever the
 * stores used before.
 */
async function reopen(getSystemKey?: () => Promise<Buffer | undefined>) {
  await stores.close();
  stores = await open(getSystemKey);
}

describe('the system configuration', () => {
  it('persists across starts, and deletes a value only if it matches', async () => {
    const { LastestLoginUser, EnableMultiAccountV2 } = SystemConfigKey;
    stores.systemStorage.setSystemConfig(LastestLoginUser, 'clara@northmere.example');
    stores.systemStorage.setSystemConfig(EnableMultiAccountV2, true);
    // The first call has to settle on an id and store it; the comparison after the reopening shows
    // that it isn't made anew.
    const deviceId = unwrap(getDeviceId(stores.systemStorage));
    await reopen();
    const { systemStorage } = stores;
    expect(getDeviceId(systemStorage)).toEqual(ok(deviceId));
    expect(systemStorage.getSystemConfigBoolean(EnableMultiAccountV2)).toEqual(ok(true));
    expect(systemStorage.getSystemConfigBoolean('other')).toEqual(ok(undefined));

    // Another address must leave the value alone, while the same address in other letter case,
    // further down, deletes it.
    systemStorage.deleteSystemConfig(LastestLoginUser, 'jonas@northmere.example');
    expect(systemStorage.getSystemConfig(LastestLoginUser).value).toBe('clara@northmere.example');
    systemStorage.deleteSystemConfig(LastestLoginUser, 'Clara@Northmere.example');
    expect(systemStorage.getSystemConfig(LastestLoginUser)).toEqual(ok(undefined));
  });

  it('begins again when its file is damaged', async () => {
    await stores.close();
    // An SQLite file begins with a fixed header, so this text can't pass for a database. With the
    // copy gone too, nothing is left to restore from, and the stores must still open.
    await writeFile(join(root, 'system.db'), 'x'.repeat(5000));
    await rm(join(root, 'system.db-copy'), { force: true });
    stores = await open();
    expect(getDeviceId(stores.systemStorage).isOk()).toBe(true);
  });

  it.each([
    ['no copy', (copy: string) => rm(copy)],
    ['an empty copy', (copy: string) => writeFile(copy, '')],
  ])('keeps what a damaged page has not taken, with %s', async (_name, spoil) => {
    const deviceId = getDeviceId(stores.systemStorage);
    // The value is longer than four times the 4,096 bytes that are wiped below, so the damage can
    // hit it and spare the short device id.
    stores.systemStorage.setSystemConfig('long', 'x'.repeat(20_000));
    await stores.close();
    const path = join(root, 'system.db');
    const content = await readFile(path);
    // Wipes 12,288 - 8,192 = 4,096 bytes, in a block that ends 8,192 bytes before the end of the
    // file. The header and the other pages stay as they were.
    await writeFile(path, content.fill(0, content.length - 12_288, content.length - 8192));
    await spoil(`${path}-copy`);
    stores = await open();
    // The lost value reads as if it had never been set, not as an error.
    expect(stores.systemStorage.getSystemConfig('long')).toEqual(ok(undefined));
    expect(getDeviceId(stores.systemStorage)).toEqual(deviceId);
  });

  it('has one offline switch for all spellings of an address', () => {
    expect(getDesktopOfflineModeGrayStorageKey(' Clara@Northmere.Example ')).toBe(
      'EnableDesktopOffline:clara@northmere.example',
    );
  });
});

describe('the secrets of an account', () => {
  // AES-256 needs a key of 32 bytes. A later test uses another key of the same length, so that
  // decryption fails for its content and not for its size.
  const key = Buffer.alloc(32, 1);
  const secret = 'r3fresh-5ecret';

  // Opens and closes the storage around each use, so that a value read in a later call has gone
  // through the file. The close also runs when the use throws.
  async function withUserStorage<T>(use: (storage: UserStorage) => Promise<T>): Promise<T> {
    const storage = unwrap(await stores.openUserStorage('one'));
    try {
      return await use(storage);
    } finally {
      await storage.close();
    }
  }
  const store = () =>
    withUserStorage((user) => user.setAppConfig(AppConfigKey.RefreshToken, secret));
  const read = () => withUserStorage((user) => user.getAppConfig(AppConfigKey.RefreshToken));

  it.each([
    ['a key of the system', async () => key],
    ['a key file', async () => undefined],
  ])('are kept with %s, and readable for nobody else', async (_name, getSystemKey) => {
    await reopen(getSystemKey);
    await store();
    await withUserStorage((user) => user.setOlymLastOtpPassword(secret));
    await reopen(getSystemKey);
    expect(await read()).toEqual(ok(secret));
    expect(await withUserStorage((user) => user.getOlymLastOtpPassword())).toEqual(ok(secret));

    const storage = unwrap(await stores.openUserStorage('one'));
    // Writes while the storage stays open, so that the search below covers the files of a database
    // in use.
    await storage.setUid('1');
    const files = await readdir(root, { recursive: true, withFileTypes: true });
    const paths = files.filter((file) => file.isFile()).map((f) => join(f.parentPath, f.name));
    // Proves that the listing reaches into the account directory; a loop over an empty list would
    // pass without checking anything.
    expect(paths).toContain(join(root, 'one/user.db-journal'));
    for (const path of paths) {
      // Latin-1 turns each byte into one character, so a plain secret would be found even between
      // binary data.
      expect(await readFile(path, 'latin1')).not.toContain(secret);
      // The mask drops the file type: 0o100600 becomes 0o600, which lets the owner read and write
      // and gives others nothing. The path is compared along with it so that a failure names the
      // file.
      expect([path, (await stat(path)).mode & 0o777]).toEqual([path, 0o600]);
    }
    await storage.close();
  });

  it('wait for a store that is silent today, and are gone with a key that is lost', async () => {
    await reopen(async () => key);
    await store();
    // The stored text names the system as its source, so there is no fallback to the key file. The
    // missing key gives an error, which leaves room for a later attempt.
    await reopen(async () => undefined);
    expect((await read()).isErr()).toBe(true);
    // Here a key is present but doesn't fit: authentication fails in decrypt, and the secret
    // counts as lost instead of locked.
    await reopen(async () => Buffer.alloc(32, 2));
    expect(await read()).toEqual(ok(undefined));

    await reopen();
    await store();
    // The copy of the key stays behind, yet a missing key file leads to a new key and a new copy.
    // The reopening matters as well, since the open stores keep the key in memory.
    await rm(join(root, 'secrets.key'));
    await reopen();
    expect(await read()).toEqual(ok(undefined));
  });
});

describe('the account list', () => {
  const clara = 'clara@northmere.example';
  const jonas = 'jonas@northmere.example';

  // Follows the order of a login: first find or allocate the directory, then save the account with
  // it. The result of the save is the list of other accounts that stay logged in.
  async function add(email: string, { retainOthers = false, isNewLogin = true } = {}) {
    const { accountList } = stores;
    const { relativeDataPath } = unwrap(await accountList.resolveDataPath({ email }));
    const saved = await accountList.save({
      email,
      name: 'N',
      relativeDataPath,
      isNewLogin,
      retainOthers,
    });
    return { relativeDataPath, retained: unwrap(saved) };
  }

  it('knows one account for all spellings, and who else is left logged in', async () => {
    const first = await add(clara);
    expect(await stores.accountList.resolveDataPath({ email: ' CLARA@northmere.example' })).toEqual(
      ok({ relativeDataPath: first.relativeDataPath, newlyAllocated: false }),
    );
    // Without retainOthers nobody is reported, although clara is in the list; the second save of
    // jonas asks for it and gets her.
    expect((await add(jonas)).retained).toEqual([]);
    const { retained } = await add(jonas, { retainOthers: true });
    expect(retained).toEqual([{ email: clara, relativeDataPath: first.relativeDataPath }]);
    // Saving without a new login doesn't lift the retained state, as the list shows after the
    // reopening. The new login further down does.
    await add(clara, { isNewLogin: false });
    await reopen();
    const all = await stores.accountRepository.findByType({ type: ACCOUNT_TYPE.CORVANE });
    expect(unwrap(all).map(({ email, retainedOnly }) => [email, retainedOnly])).toEqual([
      [clara, true],
      [jonas, false],
    ]);
    await add(clara);
    expect((await stores.accountRepository.findByEmail(clara)).value).toMatchObject({
      retainedOnly: false,
      status: 'initialized',
      createdAt: expect.stringMatching(/^\d{4}-/),
    });
  });

  it('always leaves an account to resume when one logs out the others', async () => {
    await add(clara);
    await stores.accountList.recordSuccessfulLogin(clara);
    const update = vi.spyOn(stores.accountRepository, 'update');
    // Takes the place of one write to the account list and looks at the system storage at that
    // moment: jonas must already be the last login when clara's entry changes. If the process
    // ended between the two steps, the next start would still have a login to resume.
    update.mockImplementationOnce(async () => {
      const { systemStorage } = stores;
      expect(systemStorage.getSystemConfig(SystemConfigKey.LastestLoginUser)).toEqual(ok(jonas));
      return ok();
    });
    await add(jonas, { retainOthers: true });
    // Without this count the test would pass even if the check inside the mock never ran.
    expect(update).toHaveBeenCalledTimes(1);
  });

  it('deletes at the next start what a removed account has left, and nothing else', async () => {
    const gone = await add(clara);
    const kept = await add(jonas);
    await stores.accountList.recordSuccessfulLogin(clara);
    // This entry asks for the removal of a directory that jonas still uses, spelled in capitals;
    // it must survive.
    await stores.accountRepository.addPendingCleanup({
      accountEmail: jonas,
      relativeDataPath: kept.relativeDataPath.toUpperCase(),
    });
    // This path leads out of the data root, so a cleanup that followed it would delete files of
    // others.
    await stores.accountRepository.addPendingCleanup({ accountEmail: 'x', relativeDataPath: '..' });
    expect(await stores.accountList.remove('Clara@northmere.example')).toEqual(ok());
    await reopen();
    // Opening the stores starts the cleanup without waiting for it, so the directory is polled.
    // For a path such as accounts/1, the part at index 1 is the directory name.
    await vi.waitFor(async () =>
      expect(await readdir(join(root, 'accounts'))).toEqual([kept.relativeDataPath.split('/')[1]]),
    );
    expect(await stores.accountRepository.findByEmail(clara)).toEqual(ok(undefined));
    expect(stores.systemStorage.getSystemConfig(SystemConfigKey.LastestLoginUser)).toEqual(ok());
    // The same address gets a new directory when it comes back, not the one that was given up.
    expect((await add(clara)).relativeDataPath).not.toBe(gone.relativeDataPath);
  });

  // An account without a path uses its address as directory name, hence the match in the first
  // row. Once it has a path, the address no longer counts. A pst account with neither matches
  // nothing, not even an empty name, and letter case is ignored for paths too.
  it.each([
    ['corvane', clara, '', clara.toUpperCase(), true],
    ['corvane', clara, 'accounts/1', clara, false],
    ['pst', '', '', '', false],
    ['pst', '', 'pst/1', 'PST/1', true],
  ] as const)(
    'tells whether a %s account %s in "%s" uses "%s"',
    async (type, email, relativeDataPath, directory, expected) => {
      await stores.accountRepository.add({
        type,
        email,
        relativeDataPath,
        name: '',
        connectionConfig: '',
      });
      expect(await stores.accountRepository.hasAccountReferencingDirectory(directory)).toEqual(
        ok(expected),
      );
    },
  );

  // Each of these leaves the root or is the root itself. The longer ones do so only once resolved:
  // a/../.. becomes .., and x/../../b@c becomes ../b@c.
  it.each(['..', '.', '', '../other/x@y', '/etc', 'a/../..', 'x/../../b@c'])(
    'refuses the directory "%s"',
    (directory) => {
      expect(resolveAccountDirectory(root, directory).isErr()).toBe(true);
    },
  );

  it('forgets the mail of an account, and keeps its login', async () => {
    const path = join(root, 'one');
    // Creates user.db with its journal, the files that have to outlast the removal.
    await unwrap(await stores.openUserStorage('one')).close();
    await mkdir(join(path, 'cache/resource-content'), { recursive: true });
    for (const name of ['mail.db', 'mail.db-wal', 'data.db-journal']) {
      await writeFile(join(path, name), 'x');
    }
    expect(await removeLocalMailData(path)).toEqual(ok(undefined));
    // The cache directory itself stays and is merely emptied.
    expect(await readdir(path)).toEqual(['cache', 'user.db', 'user.db-journal']);
    expect(await readdir(join(path, 'cache'))).toEqual([]);
  });

  it('is set aside with all its files when it is damaged, and only then', async () => {
    await add(clara);
    await stores.close();
    // The database opens without trouble here, so the call just closes it again and renames
    // nothing.
    expect(await backUpAccountDatabase(root)).toEqual(ok(undefined));
    expect((await readdir(root)).filter((name) => name.includes('.bak.'))).toEqual([]);
    // Both files are spoiled, since an intact copy could bring the list back.
    for (const name of ['account.db', 'account.db-copy']) {
      await writeFile(join(root, name), 'x'.repeat(5000));
    }
    await writeFile(join(root, 'account.db-journal'), '');
    // Needs no key source: the account database is opened first, and its failure ends the call
    // before secrets are set up.
    expect((await openLocalStores(root)).value).toMatchObject({
      code: expect.stringContaining('_'),
    });
    expect(await backUpAccountDatabase(root)).toEqual(ok(undefined));
    const names = await readdir(root);
    expect(names).toContainEqual(expect.stringMatching(/^account\.db\.bak\.\d+$/));
    // The journal takes the new name of its database with the suffix at the end, so the two still
    // belong together.
    expect(names).toContainEqual(expect.stringMatching(/^account\.db\.bak\.\d+-journal$/));
    stores = await open();
    expect(await stores.accountRepository.findByEmail(clara)).toEqual(ok(undefined));
  });

  it('names the driver code of a failed query', async () => {
    await stores.accountRepository.add({ name: 'a', connectionConfig: '', relativeDataPath: '' });
    // The cast gets null past the type checker, so that the NOT NULL rule of the column fails in
    // the driver. The first row of a new table has id 1.
    const failed = await stores.accountRepository.update(1, { name: null as unknown as string });
    expect(failed.value).toMatchObject({
      code: `${GlobalErrCode.DESKTOP_DB_TYPEORM_ERROR}:SQLITE_CONSTRAINT_NOTNULL`,
    });
  });
});

describe('the saved login', () => {
  const email = 'clara@northmere.example';
  const account = { email, type: ACCOUNT_TYPE.CORVANE, name: '', connectionConfig: '' };
  const load = (orAnother = false) => loadSavedLoginData(stores, { orAnother });

  it('is that of the account that signed in last', async () => {
    expect((await load()).value).toMatchObject({
      code: GlobalErrCode.AUTH_GET_LASTEST_LOGIN_USER_ERROR,
    });
    // Now an address is saved but no account has it, so the failure moves on to the second step
    // and its code changes.
    await stores.accountList.recordSuccessfulLogin(email);
    expect((await load()).value).toMatchObject({
      code: GlobalErrCode.AUTH_GET_REFRESH_TOKEN_FROM_LOCAL_ERROR,
    });
    await stores.accountRepository.add({ ...account, relativeDataPath: '' });
    // The account has an empty path, so its directory is named after the address.
    const user = unwrap(await stores.openUserStorage(email));
    await user.setAppConfig(AppConfigKey.RefreshToken, 'token');
    expect(await load()).toEqual(ok({ email, refreshToken: 'token', autoDiscoverUrl: undefined }));
    await user.setAutoDiscoverUrl('https://mail-auth.northmere.example/autoDiscover');
    await user.close();
    expect((await load()).value).toHaveProperty('autoDiscoverUrl', expect.stringMatching(/^https/));

    // No account exists for jonas: the strict load fails, and the one that may take another
    // account comes back with clara's login.
    await stores.accountList.recordSuccessfulLogin('jonas@northmere.example');
    expect((await load()).isErr()).toBe(true);
    expect((await load(true)).value).toMatchObject({ email });
  });

  it.each([
    ['a text', 'x'.repeat(5000)],
    ['nothing', ''],
    ['damage to half', undefined],
  ])('survives %s in the place of each file that it needs', async (_name, content) => {
    await stores.accountRepository.add({ ...account, relativeDataPath: 'one' });
    await stores.accountList.recordSuccessfulLogin(email);
    const user = unwrap(await stores.openUserStorage('one'));
    await user.setAppConfig(AppConfigKey.RefreshToken, 'token');
    await user.close();
    await stores.close();
    for (const name of ['account.db', 'system.db', 'one/user.db', 'secrets.key']) {
      const stored = await readFile(join(root, name));
      // An empty string isn't nullish, so the second case really writes an empty file; the third
      // fills the rear half with 0xff. For the 32-byte key that spoils bytes 16 to 31 and keeps
      // the length, so the comparison with its copy has to reveal it.
      await writeFile(join(root, name), content ?? stored.fill(0xff, stored.length / 2));
    }
    stores = await open();
    expect(await load()).toEqual(ok({ email, refreshToken: 'token', autoDiscoverUrl: undefined }));

    // What the user ends stays ended.
    await deleteAccountRefreshToken(stores, email);
    // Empties the file after the token was deleted: whatever the storage recovers from must not
    // bring the token back.
    await writeFile(join(root, 'one/user.db'), '');
    expect((await load()).isErr()).toBe(true);
  });

  it.each([
    ['another live account', false, email],
    ['a retained account', true, undefined],
  ])('of %s survives a removal: %s', async (_name, retainedOnly, left) => {
    await stores.accountRepository.add({ ...account, relativeDataPath: 'a', retainedOnly });
    await stores.accountList.recordSuccessfulLogin(email);
    // Someone else is removed, so the saved address is kept or dropped by the state of its own
    // account: live keeps it, retained drops it.
    await stores.accountList.remove('jonas@northmere.example');
    expect(stores.systemStorage.getSystemConfig(SystemConfigKey.LastestLoginUser)).toEqual(
      ok(left),
    );
  });
});
