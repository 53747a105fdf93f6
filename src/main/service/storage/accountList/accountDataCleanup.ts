/*
 * Works through the notes of removed accounts and deletes the directory that each one names. A
 * note is dropped only after its directory has been dealt with, so a failure or a crash in between
 * leaves it for a later run. Files that other programs have saved in the preview cache are the
 * exception: they stay on the disk, and the rest of the directory is removed around them.
 */
import { join } from 'node:path';
import { ok } from 'corvane-err-utils';
import { debounceAsyncCall } from 'corvane-utils';
import { getLogger } from '../../../monitor/logger.ts';
import {
  type FileResult,
  readDirectory,
  removeDirRecursive,
} from '../../../utils/fileOperations/index.ts';
import { isInside } from '../../../utils/isInside.ts';
import { removeOpenedFiles } from '../../openedFiles/openedFiles.ts';
import { removeRegisteredResourceContent } from '../../resourceContentStore/removeRegisteredResourceContent.ts';
import type { PendingAccountCleanup } from './account.ts';
import {
  getAccountDatabasePaths,
  getPreviewCachePath,
  resolveAccountDirectory,
} from './accountDirectory.ts';
import type { AccountRepository } from './accountRepository.ts';

const logger = getLogger('main.service.storage');

/** Deletes what removed accounts have left on the disk; what fails is tried again by the next run. */
export interface AccountDataCleanup {
  run(): Promise<void>;
}

export function createAccountDataCleanup({
  userRootPath,
  accountRepository,
}: {
  userRootPath: string;
  accountRepository: AccountRepository;
}): AccountDataCleanup {
  async function cleanUp({ cleanupId, relativeDataPath }: PendingAccountCleanup) {
    const isUsed = await accountRepository.hasAccountReferencingDirectory(relativeDataPath);
    // An account that is just being removed has its note already: a later run finds it unused.
    if (isUsed.isErr() || isUsed.value) return isUsed;
    const path = resolveAccountDirectory(userRootPath, relativeDataPath);
    if (path.isErr()) return path;
    // Plaintext attachments go first, in case something else in the directory cannot be deleted.
    const accountRootPath = path.value;
    const { mailDbPath } = getAccountDatabasePaths(accountRootPath);
    const contentRemoved = await removeRegisteredResourceContent({ accountRootPath, mailDbPath });
    // Only a warning: deleting the directory is still attempted.
    if (contentRemoved.isErr())
      logger.warn(`delete stored files failed. code: ${contentRemoved.value.code}`);
    const removed = await removeAccountDirectory(accountRootPath);
    if (removed.isErr()) return removed;
    // Last, because the note is the only thing that makes a later run come back to this directory.
    // Kept files count as done, so they are not looked at again.
    return accountRepository.deletePendingCleanup(cleanupId);
  }

  return {
    run: debounceAsyncCall({
      asyncFn: async () => {
        const pending = await accountRepository.findPendingCleanups();
        if (pending.isErr()) {
          logger.error(`find data of removed accounts failed. code: ${pending.value.code}`);
          return;
        }
        // One at a time, and a failure is logged without stopping the remaining notes.
        for (const cleanup of pending.value) {
          const done = await cleanUp(cleanup);
          if (done.isErr()) {
            logger.error(`delete data of a removed account failed. code: ${done.value.code}`);
          }
        }
      },
    }),
  };
}

/** Keeps what other programs have saved beside the attachments that they opened. */
async function removeAccountDirectory(accountRootPath: string): Promise<FileResult<void>> {
  const previewPath = getPreviewCachePath(accountRootPath);
  // Must come before the directory is read, so that what is still listed afterwards is what has to
  // be kept.
  await removeOpenedFiles(previewPath);
  const kept = await readDirectory(previewPath);
  if (kept.isErr() || kept.value.length === 0) return removeDirRecursive(accountRootPath);
  return removeAllBut(previewPath, accountRootPath);
}

/**
 * Deletes everything in the directory except the path to `kept`. With root/cache/preview kept,
 * root/mail.db is deleted, root/cache is entered because it contains the kept path, and there only
 * preview is skipped. The first failure ends the walk; what was deleted by then stays deleted.
 */
async function removeAllBut(kept: string, directory: string): Promise<FileResult<void>> {
  const entries = await readDirectory(directory);
  if (entries.isErr()) return entries;
  for (const { name } of entries.value) {
    const path = join(directory, name);
    if (path === kept) continue;
    const removed = isInside(kept, path)
      ? await removeAllBut(kept, path)
      : await removeDirRecursive(path);
    if (removed.isErr()) return removed;
  }
  return ok(undefined);
}
