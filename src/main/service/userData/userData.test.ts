/*
 * Exercises the start-up resolution, the control file and the path rules, mostly against a real
 * temporary directory. Most cases go through the start helper, which hands in the configured path
 * directly instead of reading a control file. The process-wide root is module state that stays set
 * once fixed, so a single test covers its whole life in order.
 */
import { mkdir, mkdtemp, readdir, realpath, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import {
  createUserDataLocationStore,
  getUserRootDataPath,
  initializeUserRootDataPath,
  openUserDataLocation,
  parseUserDataLocation,
  resolveNormalModeUserDataStartup,
} from './index.ts';
import { pathsOverlap } from './pathRules.ts';

let home: string;

beforeEach(async () => {
  // The temporary directory may itself lie behind a link, as on macOS, and a chosen directory
  // below it would then be refused for that reason.
  home = await realpath(await mkdtemp(join(tmpdir(), 'user-data-')));
});

afterEach(() => rm(home, { recursive: true, force: true }));

/**
 * Without a configured path the default one is used, which may be missing; the protected directory
 * need not exist either.
 */
function start(options: { configured?: string; standard?: string; protectedPaths?: string[] }) {
  return resolveNormalModeUserDataStartup({
    readConfiguredActivePath: async () => ok(options.configured),
    defaultUserDataPath: options.standard ?? join(home, '.config/CorVane'),
    protectedPaths: options.protectedPaths ?? [join(home, 'system')],
  });
}

describe('a normal start', () => {
  it('creates the default directory for its owner only', async () => {
    const root = join(home, '.config/CorVane');
    expect(await start({})).toEqual(ok({ activePath: root }));
    // The mask drops the file type, which shares the mode with the permission bits.
    expect((await stat(root)).mode & 0o777).toBe(0o700);
    // The second start takes the other branch: the directory exists now and is accepted as it is.
    expect(await start({})).toEqual(ok({ activePath: root }));
  });

  it('accepts a home directory behind a link, but no chosen directory behind one', async () => {
    await mkdir(join(home, 'disk'));
    await symlink(join(home, 'disk'), join(home, 'linked'));
    const root = join(home, 'linked/CorVane');
    // The link is already resolved in this directory's path, which becomes disk/CorVane-system.
    // Left as linked/CorVane-system, it would be refused as a protected path with a linked
    // ancestor.
    const { userDataMigrationSystemDir } = await openUserDataLocation(root);
    // The answer keeps the path as it was given, through the link; the resolved form serves for
    // the check alone.
    expect(await start({ standard: root, protectedPaths: [userDataMigrationSystemDir] })).toEqual(
      ok({ activePath: root }),
    );
    expect((await start({ configured: root })).value).toMatchObject({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_SYMBOLIC_LINK_NOT_SUPPORTED,
    });
  });

  // The name "." stands for the home directory itself, which contains the protected one.
  it.each([
    ['missing', 'gone/data', GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_SOURCE_UNAVAILABLE],
    ['a file', 'file', GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_PATH_NOT_DIRECTORY],
    ['protected', 'system', GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_PROTECTED_PATH_CONFLICT],
    [
      'around a protected one',
      '.',
      GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_PROTECTED_PATH_CONFLICT,
    ],
  ])('refuses a chosen directory that is %s, and creates nothing', async (_, name, code) => {
    await writeFile(join(home, 'file'), '');
    await mkdir(join(home, 'system'));
    expect((await start({ configured: join(home, name) })).value).toMatchObject({ code });
    // The "gone" directory must not appear: a missing chosen directory is an error, whereas a
    // missing default one is created.
    expect(await readdir(home)).toEqual(['file', 'system']);
  });

  it('hands on why the control file could not be read', async () => {
    const failure = err({ code: 'X', reason: 'x' });
    const response = await resolveNormalModeUserDataStartup({
      readConfiguredActivePath: async () => failure,
      defaultUserDataPath: join(home, 'data'),
      protectedPaths: [],
    });
    // The very same object is expected, not a new error wrapped around it.
    expect(response).toBe(failure);
  });
});

describe('the control file', () => {
  // The third path is absolute but not normalized, and undefined is what the store passes on when
  // the file holds broken JSON.
  it.each([
    [{ version: 2, activePath: '/data' }],
    [{ version: '1', activePath: '/data' }],
    [{ version: 1, activePath: '/data/x/../y' }],
    [{ version: 1, activePath: 'data' }],
    [{ version: 1 }],
    [[1, '/data']],
    [undefined],
  ])('%j is refused', (record) => {
    expect(parseUserDataLocation(record).value).toMatchObject({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_INVALID_LOCATION,
    });
  });

  it('keeps a path over starts, and yields none before', async () => {
    const store = createUserDataLocationStore({
      userDataMigrationSystemDir: join(home, 'system'),
      defaultUserDataPath: '/default',
    });
    // The directory of the control file does not exist yet, and this counts as no choice made, not
    // as a failure.
    expect(await store.readConfiguredActivePath()).toEqual(ok(undefined));
    expect(await store.readActivePathOrDefault()).toEqual(ok('/default'));
    expect((await store.writeActivePath('/data/CorvaneData')).isOk()).toBe(true);
    expect(await store.readConfiguredActivePath()).toEqual(ok('/data/CorvaneData'));
    // A damaged file must not pass for an absent one, or the start would silently fall back to the
    // default directory.
    await writeFile(join(home, 'system/user-data-location.json'), '{"version":1');
    expect((await store.readConfiguredActivePath()).isErr()).toBe(true);
  });
});

// The steps depend on their order: reading throws until a root is set, /a/./b then sets /a/b,
// naming /a/b again is accepted, and /a/c conflicts.
it('fixes one root for the life of the process', () => {
  expect(() => getUserRootDataPath()).toThrow();
  expect(initializeUserRootDataPath('a/b').isErr()).toBe(true);
  expect(initializeUserRootDataPath('/a/./b').isOk()).toBe(true);
  expect(initializeUserRootDataPath('/a/b').isOk()).toBe(true);
  expect(initializeUserRootDataPath('/a/c').value).toMatchObject({
    code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_STATE_CONFLICT,
  });
  expect(getUserRootDataPath()).toBe('/a/b');
});

// The name ..b only looks like a step to the parent, so /a/..b lies inside /a. The last row
// expects a platform where case counts, thus not Windows.
it.each([
  ['/a/b', '/a/b', true],
  ['/a/b', '/a/b/c', true],
  ['/a/b', '/a/bc', false],
  ['/a/..b', '/a', true],
  ['/a/B', '/a/b', false],
])('%s and %s overlap: %s', (one, other, overlap) => {
  expect(pathsOverlap(one, other)).toBe(overlap);
  expect(pathsOverlap(other, one)).toBe(overlap);
});
