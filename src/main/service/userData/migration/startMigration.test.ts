/*
 * Follows a move from the choice of a place to the command line of the process that will carry it
 * out, without moving anything. openApplication joins the data directory fragment to the real
 * startUserDataMigration and a real location store, while the dialogs, the free space, the
 * relaunch and the exit are replaced. A place has to be selected first, because confirming refers
 * to the candidate's id. The last tests check path rules, the manifest snapshot and the estimated
 * duration directly.
 */
import { createHash } from 'node:crypto';
import { mkdir, mkdtemp, readdir, realpath, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { deserializeResult, GlobalErrCode, ok } from 'corvane-err-utils';
import { beforeEach, expect, it, vi } from 'vitest';
import { createUserDataLocationStore } from '../userDataLocation.ts';
import { createDataDirectoryFragment } from './dataDirectoryFragment.ts';
import { estimateDurationSeconds } from './estimateDuration.ts';
import { calculateManifestSnapshot } from './manifestSnapshot.ts';
import { validateSafeMigrationPathRelationships } from './migrationPaths.ts';
import { findUserDataMigration, removeUserDataMigrationArguments } from './relaunchArguments.ts';
import { startUserDataMigration } from './startUserDataMigration.ts';

const {
  DESKTOP_USER_DATA_MIGRATION_INSUFFICIENT_SPACE: INSUFFICIENT_SPACE,
  DESKTOP_USER_DATA_MIGRATION_INVALID_LOCATION: INVALID_LOCATION,
  DESKTOP_USER_DATA_MIGRATION_PATH_NOT_ABSOLUTE: PATH_NOT_ABSOLUTE,
  DESKTOP_USER_DATA_MIGRATION_PATH_NOT_FOUND: PATH_NOT_FOUND,
  DESKTOP_USER_DATA_MIGRATION_PROTECTED_PATH_CONFLICT: PROTECTED_PATH_CONFLICT,
  DESKTOP_USER_DATA_MIGRATION_SOURCE_TARGET_OVERLAP: SOURCE_TARGET_OVERLAP,
  DESKTOP_USER_DATA_MIGRATION_STATE_CONFLICT: STATE_CONFLICT,
  DESKTOP_USER_DATA_MIGRATION_SYMBOLIC_LINK_NOT_SUPPORTED: SYMBOLIC_LINK_NOT_SUPPORTED,
  DESKTOP_USER_DATA_MIGRATION_VOLUME_ROOT_NOT_ALLOWED: VOLUME_ROOT_NOT_ALLOWED,
} = GlobalErrCode;

let home: string;
let sourcePath: string;

beforeEach(async () => {
  home = await realpath(await mkdtemp(join(tmpdir(), 'start-migration-')));
  sourcePath = join(home, 'CorVane');
  await mkdir(join(home, 'disk'));
  await mkdir(sourcePath);
  // These eight bytes are the whole size of the data, which the expected totals and the refusal
  // for lack of room rely on.
  await writeFile(join(sourcePath, 'account.db'), 'accounts');
  // Vitest runs the returned function after the test; the retries help where a file is still busy
  // for a moment.
  return () => rm(home, { recursive: true, force: true, maxRetries: 10 });
});

/** The application that runs on the present root, as far as a move concerns it. */
function openApplication(picked: string | undefined, availableBytes = 1000) {
  // With nothing configured, the active path falls back to sourcePath, so the check for a root
  // that has moved meanwhile passes at first.
  const location = createUserDataLocationStore({
    userDataMigrationSystemDir: join(home, 'system'),
    defaultUserDataPath: sourcePath,
  });
  const protectedPaths = [location.userDataMigrationSystemDir];
  const relaunch = vi.fn<(args: readonly string[]) => void>();
  // A real exit would not return; with this one startUserDataMigration goes on and its answer can
  // be examined.
  const exit = vi.fn<(code: number) => void>();
  const { api } = createDataDirectoryFragment({
    getSourcePath: () => sourcePath,
    protectedPaths,
    createCandidateId: () => 'candidate',
    getAvailableBytes: async () => ok(availableBytes),
    // An undefined path stands for a dialog that was closed without a choice.
    selectTargetParentPath: async () => ok(picked),
    startMigration: (paths) =>
      startUserDataMigration({
        ...paths,
        ...location,
        protectedPaths,
        confirmStart: async () => true,
        relaunch,
        exit,
        currentArguments: ['--remote-debugging-port=0', 'mailto:ann@hollin.example'],
      }),
  });
  const event = { sender: { id: 1, messages: { handle: vi.fn(), send: vi.fn() } } };
  return {
    location,
    relaunch,
    exit,
    // The API answers in serialized form, so the result is restored before a test compares it.
    selectTarget: async () => deserializeResult(await api.selectTarget(event)),
    confirm: async (id: string) => deserializeResult(await api.confirmMigration(event, id)),
  };
}

it('offers the chosen place, and starts again to move there, once', async () => {
  const application = openApplication(join(home, 'disk'));
  const targetPath = join(home, 'disk/CorvaneData');
  expect((await application.selectTarget()).value).toEqual({
    candidateId: 'candidate',
    targetPath,
    fileCount: 1,
    totalBytes: 8,
    availableBytes: 1000,
    estimatedDurationSeconds: 60,
  });
  // Both calls are made before either is awaited, as with a double click; the second must not
  // start another process.
  const responses = await Promise.all([
    application.confirm('candidate'),
    application.confirm('candidate'),
  ]);
  expect(responses[0]).toEqual(ok({ status: 'relaunching' }));
  expect(responses[1].value).toMatchObject({ code: STATE_CONFLICT });
  expect(application.exit.mock.calls).toEqual([[0]]);

  // Had nothing been relaunched, args would be empty and the next expectation would fail, as no
  // migration is found in it.
  const [args = []] = application.relaunch.mock.calls[0] ?? [];
  expect(await findUserDataMigration(args, sourcePath)).toMatchObject({ sourcePath, targetPath });
  // Once the data lives at the target, the source in the arguments no longer matches the root, so
  // running the same command line again moves nothing.
  expect(await findUserDataMigration(args, targetPath)).toBe(undefined);
  // The mailto argument is dropped because it does not begin with two dashes, and the migration
  // switch by its prefix.
  expect(removeUserDataMigrationArguments(args)).toEqual(['--remote-debugging-port=0']);
  // Trying the place out has left nothing there, and the data stays where it is for now.
  expect(await readdir(join(home, 'disk'))).toEqual([]);
  // The preparation has written the present root as a trial, yet the default path does not count
  // as a configured one.
  expect(await application.location.readConfiguredActivePath()).toEqual(ok(undefined));
});

it('changes nothing when the user picks no place', async () => {
  expect(await openApplication(undefined).selectTarget()).toEqual(ok(undefined));
});

// The second column names a directory below the home. 'none' is never created, and 'linked' leads
// to the otherwise suitable 'disk', so the link alone is the reason for refusal.
it.each([
  ['is gone', 'none', PATH_NOT_FOUND],
  ['lies in the data itself', 'CorVane', SOURCE_TARGET_OVERLAP],
  ['belongs to the application', 'system', PROTECTED_PATH_CONFLICT],
  ['lies behind a link', 'linked', SYMBOLIC_LINK_NOT_SUPPORTED],
  ['holds such a directory with files', 'used', INVALID_LOCATION],
  ['has no room', 'disk', INSUFFICIENT_SPACE],
])('refuses a place that %s', async (_what, name, code) => {
  await mkdir(join(home, 'system'));
  await mkdir(join(home, 'used/CorvaneData/photos'), { recursive: true });
  await symlink(join(home, 'disk'), join(home, 'linked'));
  // Seven bytes are one too few for the eight of account.db. The other rows run with the same
  // shortage and still expect their own code, so the reason for an unfit path takes precedence.
  const { selectTarget } = openApplication(join(home, name), 7);
  expect((await selectTarget()).value).toMatchObject({ code });
});

it('goes on running when the place has become unfit since it was chosen', async () => {
  const application = openApplication(join(home, 'disk'));
  await application.selectTarget();
  await rm(join(home, 'disk'), { recursive: true });
  expect((await application.confirm('candidate')).value).toMatchObject({ code: PATH_NOT_FOUND });
  // With the directory back, the path is no longer the obstacle; the changed active path is, and
  // prepareUserDataMigration compares that before it validates paths.
  await mkdir(join(home, 'disk'));
  await application.location.writeActivePath('/moved/meanwhile');
  expect((await application.confirm('candidate')).value).toMatchObject({ code: STATE_CONFLICT });
  expect(application.relaunch).not.toHaveBeenCalled();
  expect(application.exit).not.toHaveBeenCalled();
});

// The rules work on the path strings. In the fourth row the target is not inside the protected
// path but contains it, which is refused as well.
it.each([
  ['data', '/b', PATH_NOT_ABSOLUTE],
  ['/', '/b', VOLUME_ROOT_NOT_ALLOWED],
  ['/a', '/a/b', SOURCE_TARGET_OVERLAP],
  ['/a', '/b', PROTECTED_PATH_CONFLICT],
  ['/a', '/c', undefined],
])('moving %s to %s: %s', (source, target, code) => {
  const related = validateSafeMigrationPathRelationships({
    sourcePath: source,
    targetPath: target,
    protectedPaths: ['/b/protected'],
  });
  expect(related.isErr() ? related.value.code : undefined).toBe(code);
});

it('sums a tree up by names, sizes and contents, in the order of code units', () => {
  const file = { kind: 'file', relativePath: 'a/b', size: 3, sha256: 'c0ffee' } as const;
  const upperCase = { ...file, relativePath: 'a/B' };
  const directory = { kind: 'directory', relativePath: 'a' } as const;

  // NUL separates the fields and a newline ends an entry. '\x003' is a NUL followed by the digit
  // 3, the size; '\03' would be an octal escape, which modules forbid. 'B' (0x42) sorts before 'b'
  // (0x62).
  const text = 'd\0a\nf\0a/B\x003\0c0ffee\nf\0a/b\x003\0c0ffee\n';
  const expected = {
    fileCount: 2,
    directoryCount: 1,
    byteCount: 6,
    manifestSha256: createHash('sha256').update(text).digest('hex'),
  };
  expect(calculateManifestSnapshot([file, upperCase, directory])).toEqual(expected);
  // The order of the input must not matter, since the verification puts its entries together in an
  // order of its own.
  expect(calculateManifestSnapshot([directory, file, upperCase])).toEqual(expected);
});

it('tells at least a minute for a move, and 103 seconds for 2 GiB', () => {
  // Nothing and a single byte both get the minimum; 2048 MiB in 103 seconds is just under 20 MiB a
  // second.
  expect([0, 1, 2 * 1024 ** 3].map(estimateDurationSeconds)).toEqual([60, 60, 103]);
});
