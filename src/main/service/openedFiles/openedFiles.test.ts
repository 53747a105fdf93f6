/*
 * Checks on real files that removing opened attachments deletes untouched ones and keeps the
 * user's work. Each way of removal is crossed with each way in which another program may save, all
 * in a fresh temporary root per test.
 */
import {
  chmod,
  copyFile,
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  rename,
  rm,
  utimes,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { Readable } from 'node:stream';
import { ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { beforeEach, describe, expect, it } from 'vitest';
import { createPreviewSaver } from '../downloadFile/index.ts';
import { emptyDecryptedFiles, getDecryptedFilesPath } from '../mailCrypto/index.ts';
import { getPreviewCachePath, openLocalStores, removeLocalMailData } from '../storage/index.ts';

let root: string;
// Vitest runs the returned function as the teardown of each test.
beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'corvane-opened-'));
  return () => rm(root, { recursive: true });
});

async function open(cacheDir: string, options = {}): Promise<string> {
  const getStream = async () => ok(Readable.from(['offer']));
  const saved = await createPreviewSaver(cacheDir, options)({ filename: 'offer.odt', getStream });
  return unwrap(saved).filePath;
}

/** How other programs save; each returns the path that holds the user's work. */
const waysOfSaving: Record<string, (path: string) => Promise<string>> = {
  async 'in place'(path) {
    await chmod(path, 0o600);
    await writeFile(path, 'edits');
    await chmod(path, 0o400);
    return path;
  },
  // 'OFFER' is as long as the downloaded 'offer', so a comparison by size would miss this edit;
  // only the content tells.
  async 'in place, with the former size and time'(path) {
    await chmod(path, 0o600);
    await writeFile(path, 'OFFER');
    await utimes(path, 1, 1);
    return path;
  },
  // The replacement is read-only and bears the noted name, so neither its mode nor its name gives
  // it away as edited.
  async 'by a temporary file that takes the name'(path) {
    await writeFile(`${path}.tmp`, 'edits', { mode: 0o400 });
    await rename(`${path}.tmp`, path);
    return path;
  },
  async 'under another name'(path) {
    const copy = join(dirname(path), 'offer 2.odt');
    await copyFile(path, copy);
    return copy;
  },
  async 'into a new folder'(path) {
    await mkdir(join(dirname(path), 'unpacked'));
    const unpacked = join(dirname(path), 'unpacked', 'offer.odt');
    await copyFile(path, unpacked);
    return unpacked;
  },
};

const accountRoot = () => join(root, 'accounts/1');
const previews = () => getPreviewCachePath(accountRoot());

/**
 * The relative path has to match `accountRoot`, or the cleanup would work beside the files under
 * test.
 */
async function removeAccount(): Promise<void> {
  const stores = unwrap(await openLocalStores(root));
  await stores.accountRepository.addPendingCleanup({
    accountEmail: 'ann@x.example',
    relativeDataPath: 'accounts/1',
  });
  await stores.accountDataCleanup.run();
  await stores.accountDataCleanup.run();
  await stores.close();
}

describe.each([
  ['another attachment is opened', previews, () => open(previews(), { limit: 1 })],
  ['the cache is cleared', previews, () => removeLocalMailData(accountRoot())],
  ['the account is removed', previews, removeAccount],
  [
    'the application ends, with a protected mail',
    () => getDecryptedFilesPath(root),
    () => emptyDecryptedFiles(root),
  ],
])('when %s', (_when, getDirectory, remove) => {
  it('deletes an opened file, and what a cut-off download has left', async () => {
    const opened = await open(getDirectory());
    const unfinished = join(getDirectory(), 'open-123456');
    await mkdir(unfinished);
    // There is no note for this one, so its missing write permission is what marks it as
    // deletable.
    await writeFile(join(unfinished, 'a.corvanedownloading'), 'off', { mode: 0o400 });
    const unnoted = dirname(await open(getDirectory()));
    // Empties the note, as a crash might, which leaves only the file mode to go by.
    await writeFile(`${unnoted}.md5`, '');
    // The oldest go first.
    for (const path of [dirname(opened), unfinished, unnoted]) await utimes(path, 1, 1);
    await remove();
    // A removal may take the whole directory along, which counts as nothing left.
    const left = await readdir(getDirectory()).catch(() => []);
    for (const path of [dirname(opened), unfinished, unnoted]) {
      // Eleven characters are 'open-' and the six after it, so a leftover note such as
      // 'open-123456.md5' is caught as well as the directory.
      expect(left.filter((name) => path.includes(name.slice(0, 11)))).toEqual([]);
    }
  });

  it.each(Object.entries(waysOfSaving))('keeps what was saved %s', async (_way, save) => {
    const work = await save(await open(getDirectory()));
    // A second file that no note covers, like the lock file of an office program that is still
    // running.
    await writeFile(join(dirname(work), '.~lock.offer.odt#'), '');
    // Makes this directory the oldest, and so the first to go when the limit of one is exceeded.
    await utimes(dirname(work), 1, 1);
    const content = await readFile(work, 'utf8');
    // The second round would delete read-only work if the first had dropped the note while the
    // directory stayed, because the mode decides without a note.
    for (let times = 0; times < 2; times += 1) await remove();
    expect(await readFile(work, 'utf8')).toBe(content);
  });
});
