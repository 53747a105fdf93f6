import {
  accessSync,
  chmodSync,
  closeSync,
  constants,
  existsSync,
  mkdirSync,
  openSync,
} from 'node:fs';
import { basename, dirname } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import { checkFileExists, renameFile, unlinkFile } from '../../../utils/fileOperations/index.ts';

/**
 * What SQLite keeps beside a database. It holds the latest changes: a database that is moved or
 * deleted without it loses them, or leaves them behind.
 */
export const journals = ['-wal', '-shm', '-journal'];

/** The name of a copy, which belongs to its database, begins with the name of that and ends so. */
export const copySuffix = '-copy';

/**
 * Keeps the journal's place on the disk. So a database opens on a full disk, which one with a
 * write-ahead log does not, and takes small changes there; and what it has taken outlasts a power
 * failure.
 */
export const persistentJournal = 'PRAGMA journal_mode = PERSIST';

/** Makes sure that a file exists and that only its owner can read it; SQLite's companions follow. */
export function createOwnerOnlyFile(path: string): void {
  const directory = dirname(path);
  mkdirSync(directory, { recursive: true, mode: 0o700 });
  try {
    accessSync(directory, constants.W_OK);
  } catch {
    // SQLite needs room for a journal. Files from a backup may be read-only.
    chmodSync(directory, 0o700);
  }
  // Closing a second descriptor of an open database would release SQLite's locks on it.
  if (!existsSync(path)) closeSync(openSync(path, 'a', 0o600));
  chmodSync(path, 0o600);
}

/** Deletes a file; a missing one is fine. */
export async function unlinkFileIfExists(path: string): Promise<EitherResult<void>> {
  const exists = await checkFileExists(path);
  if (exists.isErr()) return exists;
  return exists.value ? unlinkFile(path) : ok(undefined);
}

/** Deletes a closed database with all that belongs to it. */
export function removeDatabase(path: string): Promise<EitherResult<void>> {
  return forEachFile(path, unlinkFileIfExists);
}

/** Renames a closed database within its directory. */
export function renameDatabase(path: string, newName: string): Promise<EitherResult<void>> {
  return forEachFile(path, async (file) => {
    const exists = await checkFileExists(file);
    if (exists.isErr()) return exists;
    const suffix = basename(file).slice(basename(path).length);
    return exists.value ? renameFile(file, newName + suffix) : ok(undefined);
  });
}

async function forEachFile(
  path: string,
  operation: (file: string) => Promise<EitherResult<void>>,
): Promise<EitherResult<void>> {
  for (const companion of ['', copySuffix, ...journals]) {
    const done = await operation(path + companion);
    if (done.isErr()) return done;
  }
  return ok(undefined);
}
