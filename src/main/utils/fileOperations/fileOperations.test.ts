/*
 * Exercises the file operations on a real file system, in a fresh temporary directory for each
 * test. Most operations return results, so the tests compare whole results or look into the
 * error's fields. The tests on free space also feed prepared command output to the parser, which
 * makes its edge cases independent of the host.
 */
import { mkdtemp, readdir, readFile, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { GlobalErrCode, ok } from 'corvane-err-utils';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { fileOperationError } from './attempt.ts';
import * as files from './index.ts';

let dir: string;

beforeEach(async () => {
  dir = await mkdtemp(join(tmpdir(), 'file-operations-'));
});

// `force` keeps the cleanup from failing if the directory is already gone.
afterEach(() => rm(dir, { recursive: true, force: true }));

it('tells directories, files and missing paths apart, also through links', async () => {
  const file = join(dir, 'file');
  await writeFile(file, 'abc');
  await symlink(dir, join(dir, 'link'));
  expect(await files.checkDirExists(file)).toEqual(ok(false));
  expect(await files.checkDirExists(join(dir, 'link'))).toEqual(ok(true));
  expect(await files.checkFileExists(join(dir, 'none'))).toEqual(ok(false));
  expect(await files.lstatPathOrMissing(join(dir, 'none'))).toEqual(ok(undefined));
  // Unlike the checks above, `lstatPath` must describe the link itself and not the directory
  // behind it.
  expect((await files.lstatPath(join(dir, 'link'))).applyOnOk((s) => s.isSymbolicLink())).toEqual(
    ok(true),
  );
  expect(await files.calculateFileMd5(file)).toEqual(ok('900150983cd24fb0d6963f7d28e17f72'));
  // A file in the middle of a path is no missing path: the response "no" would be a guess.
  const failure = await files.checkFileExists(join(file, 'below'));
  expect(failure.value).toMatchObject({ code: GlobalErrCode.IO_ACCESS_FILE_ERROR });
});

it('removes directories, and says so when there was none to remove', async () => {
  const missing = join(dir, 'none');
  // The recursive removal accepts a missing directory, while the plain one reports it as an error.
  expect((await files.removeDirRecursive(missing)).isOk()).toBe(true);
  expect((await files.removeDirectory(missing)).value).toMatchObject({
    code: GlobalErrCode.IO_WRITE_FILE_ERROR,
    reason: `Failed to remove directory: ${missing}.`,
    errnoException: { code: 'ENOENT' },
  });
});

it('reads and writes through an open file from its position', async () => {
  const path = join(dir, 'data');
  const opened = await files.openFile(path, 'w+', 0o600);
  if (opened.isErr()) throw new Error(opened.value.reason);
  const handle = opened.value;
  const bytes = new TextEncoder().encode('xhello');
  // Offset 1 and length 5 skip the "x", so that "hello" is written.
  expect(await files.writeFileChunk(handle, bytes, 1, 5)).toEqual(ok(5));
  // The write left the position at the end of the file, so reading from there yields zero bytes.
  expect(await files.readFileChunk(handle, bytes, 0, 5)).toEqual(ok(0));
  expect((await files.syncFile(handle)).isOk()).toBe(true);
  expect((await files.closeFile(handle)).isOk()).toBe(true);
  expect(await readFile(path, 'utf8')).toBe('hello');
});

it('reports a full disk as a full disk', () => {
  // Both `code` and `syscall` are there because an exception without them is not taken for a
  // system error.
  const full = Object.assign(new Error('no space'), { code: 'ENOSPC', syscall: 'mkdir' });
  const form = { code: GlobalErrCode.IO_CREATE_FOLDER_ERROR, reason: 'r' };
  expect(fileOperationError({ ...form, known: true }, full).code).toBe(
    GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE,
  );
  // Without `known`, the caller's own code stands even for a full disk.
  expect(fileOperationError(form, full).code).toBe(GlobalErrCode.IO_CREATE_FOLDER_ERROR);
});

it('replaces a file as a whole and leaves nothing beside it', async () => {
  const path = join(dir, 'settings.json');
  await files.replaceFile(path, 'one');
  await files.replaceFile(path, 'two');
  expect(await readFile(path, 'utf8')).toBe('two');
  expect((await stat(path)).mode & 0o777).toBe(0o600);
  // A directory as the target makes the replacement fail. The listing below then shows that no
  // attempt left a temporary file in here.
  const failure = await files.replaceFile(dir, 'a directory is no file');
  expect(failure.isErr()).toBe(true);
  expect(await readdir(dir)).toEqual(['settings.json']);
});

describe('available space', () => {
  const responding = (output: string) => async () => output;

  it('is what the system says', async () => {
    const fromCall = await files.getAvailableBytes(dir);
    // Runs the host's real command, so this test needs one that works.
    const fromCommand = await files.queryAvailableBytesWithSystemCommand(dir);
    expect(fromCall.value).toBeGreaterThan(0);
    expect(fromCommand.value).toBeGreaterThan(0);
  });

  // The fourth field of the last line counts blocks of 1024 bytes: 40 × 1024 = 40960. A lone
  // header has too few fields, and "many" is no number; both must give an error, not zero.
  it.each([
    [
      'Filesystem 1024-blocks Used Available Capacity Mounted on\n/dev/sda1 100 50 40 56% /\n',
      40960,
    ],
    ['Filesystem\n', undefined],
    ['/dev/sda1 100 50 many 56% /\n', undefined],
  ])('is read from %j', async (output, bytes) => {
    const response = await files.queryAvailableBytesWithSystemCommand(
      dir,
      'linux',
      responding(output),
    );
    expect(response.isOk() ? response.value : undefined).toBe(bytes);
  });

  // `Number('')` would be 0, so empty output needs its own refusal. 9007199254740992 is 2^53, one
  // more than the largest safe integer.
  it.each([
    ['  123\n', 123],
    ['', undefined],
    ['-1', undefined],
    ['9007199254740992', undefined],
  ])('parses %j as %s', (text, bytes) => {
    const response = files.parseAvailableBytes(text, 'PowerShell');
    expect(response.isOk() ? response.value : undefined).toBe(bytes);
  });
});
