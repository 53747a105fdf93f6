/*
 * Deletes the stored files that an account's mail database lists, reading the database directly
 * instead of through an open store. The path checks come first, then the complete list of hashes
 * and sizes, then one file after another. A listed file is deleted only if it still has the
 * recorded size and digest. A missing or differing file is passed over as success, while a failed
 * removal ends the loop and is returned.
 */
import { createReadStream } from 'node:fs';
import { lstat, realpath } from 'node:fs/promises';
import { join, relative } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { MeasuredContent } from '../../utils/createContentMeter.ts';
import { isMissing } from '../../utils/fileOperations/index.ts';
import { openConnection, sqliteCodeOf } from '../storage/database/createDatabaseInstance.ts';
import { resourceContentManifestTable as table } from '../storage/mailDb/index.ts';
import {
  calculateStreamHash,
  createStorePaths,
  getContentPath,
  isValidContentHash,
  removeFileIfExists,
  type StorePaths,
} from './storeFiles.ts';

/** Deletes the stored files of an account that no longer runs, if they are what its manifest says. */
export async function removeRegisteredResourceContent({
  accountRootPath,
  mailDbPath,
}: {
  accountRootPath: string;
  mailDbPath: string;
}): Promise<EitherResult<undefined>> {
  const paths = createStorePaths(accountRootPath);
  try {
    const realRoot = await realpath(accountRootPath);
    // Both paths must resolve to the same relative place below the resolved root. A symbolic link
    // on the way from the root to either of them ends the call before anything is deleted, though
    // the root itself may be reached through a link.
    for (const path of [paths.content, mailDbPath]) {
      if ((await realpath(path)) !== join(realRoot, relative(accountRootPath, path))) return ok();
    }
    const [content, mailDb] = await Promise.all([lstat(paths.content), lstat(mailDbPath)]);
    if (!content.isDirectory() || !mailDb.isFile()) return ok();
    for (const registered of readRegisteredContent(mailDbPath)) {
      const removed = await removeRegisteredContentFile(paths, registered);
      if (removed.isErr()) return removed;
    }
    return ok();
  } catch (cause) {
    // A damaged database counts as having no manifest. The list is read completely before the
    // first deletion, so in that case no file has been touched.
    const isUnreadable = ['SQLITE_CORRUPT', 'SQLITE_NOTADB'].includes(sqliteCodeOf(cause) ?? '');
    if (isMissing(cause) || isUnreadable) return ok();
    const reason = 'Failed to inspect registered resource content for account removal';
    return err({ code: GlobalErrCode.IO_READ_FILE_ERROR, reason, cause });
  }
}

function readRegisteredContent(mailDbPath: string): MeasuredContent[] {
  const database = openConnection(mailDbPath, { readonly: true });
  try {
    // Without this query a database that lacks the table would raise an SQL error, which the
    // caller reports as a failure.
    const findTable = "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?";
    if (!database.prepare(findTable).get(table)) return [];
    const list = `SELECT DISTINCT contentHash, byteSize FROM ${table}`;
    return database.prepare<[], MeasuredContent>(list).all();
  } finally {
    database.close();
  }
}

async function removeRegisteredContentFile(
  paths: StorePaths,
  { contentHash, byteSize }: MeasuredContent,
): Promise<EitherResult<undefined>> {
  if (!isValidContentHash(contentHash)) return ok();
  const path = getContentPath(paths, contentHash);
  try {
    const file = await lstat(path);
    // Comparing sizes first spares reading and hashing a file that can't match.
    if (!file.isFile() || file.size !== byteSize) return ok();
    if ((await calculateStreamHash(createReadStream(path))) !== contentHash) return ok();
  } catch (exception) {
    if (isMissing(exception)) return ok();
    throw exception;
  }
  return removeFileIfExists(path);
}
