/*
 * Runs moveUserData on real directories below a fresh temporary home, where a small file, a large
 * one and an empty folder form the source. One test follows a successful move up to the removal of
 * the former root; the others disturb, cancel or forbid a move and check how it ends. The paths
 * and the location set before each test are shared with the helpers, so a case can change files or
 * the location from a progress callback while the move is under way.
 */
import { createHash } from 'node:crypto';
import { appendFileSync, mkdirSync, writeFileSync } from 'node:fs';
import {
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  realpath,
  rm,
  stat,
  symlink,
  utimes,
  writeFile,
} from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import * as files from '../../../utils/fileOperations/index.ts';
import { createUserDataLocationStore, type UserDataLocationStore } from '../userDataLocation.ts';
import { removeLeftovers } from './leftovers.ts';
import { type MoveOptions, type MoveProgress, moveUserData } from './moveUserData.ts';

// The real functions go on working under the spies, so one case can replace writeFileChunk alone.
vi.mock('../../../utils/fileOperations/index.ts', { spy: true });

const mebibyte = 1024 * 1024;
const mailDatabase = 'clara@northmere.example/.mail.db';
let home: string;
let source: string;
let target: string;
let location: UserDataLocationStore;

beforeEach(async () => {
  // The system's temporary directory may itself lie behind a link, and a move works with resolved
  // paths.
  home = await realpath(await mkdtemp(join(tmpdir(), 'move-')));
  source = join(home, 'default');
  target = join(home, 'disk/CorvaneData');
  await mkdir(join(home, 'disk'));
  await mkdir(join(source, 'clara@northmere.example/empty'), { recursive: true });
  await writeFile(join(source, 'account.db'), 'accounts', { mode: 0o600 });
  // Far larger than the one mebibyte that the cancellation test allows, so a copy that ran on
  // would show.
  await writeFile(join(source, mailDatabase), Buffer.alloc(5 * mebibyte, 7));
  // These are seconds, while mtimeMs below is in milliseconds, hence the three further zeros
  // there.
  await utimes(join(source, 'account.db'), 1_700_000_000, 1_700_000_000);
  location = createUserDataLocationStore({
    userDataMigrationSystemDir: join(home, 'system'),
    defaultUserDataPath: source,
  });
  return () => rm(home, { recursive: true, force: true });
});

// The full disk is simulated with a lasting result, which would otherwise fail the writes of later
// tests too.
afterEach(() => vi.mocked(files.writeFileChunk).mockReset());

function move(options: Partial<MoveOptions> = {}) {
  return moveUserData({
    migration: { operationId: '42', sourcePath: source, targetPath: target },
    location,
    isCancellationRequested: async () => false,
    onProgress: () => undefined,
    ...options,
  });
}

/** The names and contents below a directory. */
async function read(directory: string) {
  const entries = await readdir(directory, { recursive: true, withFileTypes: true });
  // Sockets and links are left out, so source and copy can compare equal without them.
  const described = entries
    .filter((entry) => entry.isFile() || entry.isDirectory())
    .map(async (entry) => {
      const path = join(entry.parentPath, entry.name);
      const content = entry.isFile() ? await readFile(path) : '';
      return [path.slice(directory.length), createHash('md5').update(content).digest('hex')];
    });
  return Object.fromEntries(await Promise.all(described));
}

it('makes a whole copy the root, and removes the former one when the new one has served', async () => {
  // What programs leave behind that ran here: it is no data, and no other place can hold it.
  const server = createServer().listen(join(source, 'instance.socket'));
  // The link leads nowhere and must not stop the move, unlike the link to a real directory in the
  // last test.
  await symlink('machine-4711', join(source, 'SingletonLock'));
  const before = await read(source);
  const seen: MoveProgress[] = [];
  expect(await move({ onProgress: (progress) => seen.push(progress) })).toEqual(
    ok({ status: 'completed', value: undefined }),
  );
  server.close();

  expect(await read(target)).toEqual(before);
  expect(await read(source)).toEqual(before);
  const { mode, mtimeMs } = await stat(join(target, 'account.db'));
  expect([mode & 0o777, mtimeMs]).toEqual([0o600, 1_700_000_000_000]);
  // The staging directory is created with this mode, and the rename keeps it.
  expect((await stat(target)).mode & 0o777).toBe(0o700);
  expect(await location.readActivePathOrDefault()).toEqual(ok(target));
  for (const step of ['copying', 'verifying']) {
    const last = seen.findLast((progress) => progress.step === step);
    // 5 × 1,048,576 + 8 = 5,242,888 bytes, reached once in copying and once again in verifying.
    expect(last?.processedBytes).toBe(5 * mebibyte + 'accounts'.length);
    expect(last?.totalBytes).toBe(last?.processedBytes);
  }

  // The path handed over is the root to keep, so it is the former source that disappears from the
  // home.
  expect((await removeLeftovers(location, target)).isOk()).toBe(true);
  expect((await readdir(home)).toSorted()).toEqual(['disk', 'system']);
  expect(await read(target)).toEqual(before);
});

type Disturbance = [
  what: string,
  code: string,
  step: MoveProgress['step'],
  disturb: (stagingPath: string) => unknown,
];

it.each<Disturbance>([
  [
    'the disk is full',
    GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_INSUFFICIENT_SPACE,
    'copying',
    () =>
      vi
        .mocked(files.writeFileChunk)
        .mockResolvedValue(err({ code: GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE, reason: 'full' })),
  ],
  [
    'something still writes into the source',
    GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_CONTENT_MISMATCH,
    'verifying',
    () => appendFileSync(join(source, 'preference.json'), '!'),
  ],
  [
    'the copy has got damaged',
    GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_CONTENT_MISMATCH,
    'verifying',
    (stagingPath) => appendFileSync(join(stagingPath, mailDatabase), '!'),
  ],
  [
    'somebody has put files where the copy belongs',
    GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_FILE_SYSTEM_OPERATION_FAILED,
    'verifying',
    () => {
      // The file inside matters: a POSIX rename replaces an empty directory but fails on a filled
      // one.
      mkdirSync(target);
      writeFileSync(join(target, 'holiday.jpg'), '');
    },
  ],
  [
    "the new place can't be written down",
    'X',
    'verifying',
    () => {
      // By now the copy has its final name, so the clean-up has to remove the target, not the
      // staging directory.
      Object.assign(location, { writeActivePath: async () => err({ code: 'X', reason: 'x' }) });
    },
  ],
])('keeps the present root, and no copy, when %s', async (_what, code, step, disturb) => {
  const before = await read(source);
  const disturbOnce = vi.fn(disturb);
  const ending = await move({
    onProgress(progress) {
      // Later progress of the same step passes by, so the disturbance happens once, with the step
      // already begun.
      if (progress.step !== step || disturbOnce.mock.calls.length > 0) return;
      disturbOnce(`${target}.migrating-42`);
    },
  });
  expect(ending.value).toMatchObject({ code });
  // A subset match, because one case adds preference.json to the source itself.
  expect(await read(source)).toMatchObject(before);
  expect(await location.readActivePathOrDefault()).toEqual(ok(source));
  // The folder with the foreign file must survive the clean-up; in the other cases the disk ends
  // up empty.
  const ofOthers = code.endsWith('OPERATION_FAILED') ? ['CorvaneData'] : [];
  expect(await readdir(join(home, 'disk'))).toEqual(ofOthers);
});

it('reads no further once it is cancelled', async () => {
  let copiedBytes = 0;
  const ending = await move({
    isCancellationRequested: async () => copiedBytes > 0,
    onProgress: ({ processedBytes }) => {
      copiedBytes = processedBytes;
    },
  });
  expect(ending).toEqual(ok({ status: 'cancelled' }));
  // The small file and one mebibyte of the large one may be through before the request is noticed.
  expect(copiedBytes).toBeLessThanOrEqual(mebibyte + 'accounts'.length);
  // A cancelled move leaves its partial copy behind, since moveUserData clears up after errors
  // only.
  await removeLeftovers(location, source);
  expect(await readdir(join(home, 'disk'))).toEqual([]);
  expect(await location.readActivePathOrDefault()).toEqual(ok(source));
});

it('refuses to leave data behind that is only linked to', async () => {
  await mkdir(join(home, 'archive'));
  await symlink(join(home, 'archive'), join(source, 'archive'));
  expect((await move()).value).toMatchObject({
    code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_SYMBOLIC_LINK_NOT_SUPPORTED,
  });
});
