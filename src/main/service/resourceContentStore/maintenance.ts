/*
 * Clears the store or brings its files and its manifest back into agreement. Both operations
 * collect the failures to delete single files and carry on, but stop with an error when the
 * manifest fails. They change files and rows in several steps, so they rely on the caller to keep
 * other changes out meanwhile; the store does this with its queue.
 */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { removeEntryIfExists, type StorePaths } from './storeFiles.ts';
import type { StoreManifest } from './storeManifest.ts';

/**
 * A success may still list files that could not be removed.
 */
export type Maintained = EitherResult<{ cleanupFailures: BasicError[] }>;

export async function clearStorage(
  paths: StorePaths,
  manifest: StoreManifest,
): Promise<Maintained> {
  // Rows go before files, so an interruption leaves files without rows and not rows that point to
  // nothing.
  const cleared = manifest.clear();
  if (cleared.isErr()) return cleared;
  const partialFailures = await emptyDirectory(paths.partial);
  return ok({ cleanupFailures: [...partialFailures, ...(await emptyDirectory(paths.content))] });
}

/** Removes what a crash may leave: staging files, rows without a file, files without a row. */
export async function reconcileStorage(
  paths: StorePaths,
  manifest: StoreManifest,
): Promise<Maintained> {
  const cleanupFailures = await emptyDirectory(paths.partial);
  const listed = await listEntries(paths.content);
  if (listed.isErr()) return listed;
  const files = new Set(listed.value);
  // A second set, because several rows may share a file. With files a and b and rows for a, a and
  // c, the row for c is removed, and b is left over to be deleted.
  const unreferenced = new Set(files);
  for await (const page of manifest.pages()) {
    if (page.isErr()) return page;
    for (const { referenceId, contentHash } of page.value) {
      unreferenced.delete(contentHash);
      if (files.has(contentHash)) continue;
      const removal = await manifest.removeStoredReference(referenceId);
      // A removal that succeeds can still report a file that it failed to clean up.
      const failure = removal.isErr() ? removal.value : removal.value.cleanupFailure;
      if (failure) cleanupFailures.push(failure);
    }
  }
  // Waits until all pages are read, since a later page may still name a file; a failed page
  // returns before this.
  cleanupFailures.push(...(await removeEntries(paths.content, unreferenced)));
  return ok({ cleanupFailures });
}

async function listEntries(directory: string): Promise<EitherResult<string[]>> {
  try {
    return ok(await readdir(directory));
  } catch (cause) {
    const reason = 'Resource content clear directory read failed';
    return err({ code: GlobalErrCode.IO_READ_FILE_ERROR, reason, cause });
  }
}

/**
 * A directory that can't be listed counts as one failure in the list, so the caller continues.
 */
async function emptyDirectory(directory: string): Promise<BasicError[]> {
  const names = await listEntries(directory);
  return names.isErr() ? [names.value] : removeEntries(directory, names.value);
}

/**
 * One failed removal does not keep the remaining entries from being tried.
 */
async function removeEntries(directory: string, names: Iterable<string>): Promise<BasicError[]> {
  const failures: BasicError[] = [];
  for (const name of names) {
    const removed = await removeEntryIfExists(join(directory, name));
    if (removed.isErr()) failures.push(removed.value);
  }
  return failures;
}
