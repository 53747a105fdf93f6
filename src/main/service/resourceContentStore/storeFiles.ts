/*
 * Defines where the store keeps its files and the basic operations on them. Finished content lies
 * directly under its SHA-256 digest, and files still being written lie in a sibling directory.
 * Inspection and removal return failures as results and treat a missing file as an ordinary
 * outcome.
 */
import { createHash } from 'node:crypto';
import { rm, stat, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isMissing } from '../../utils/fileOperations/index.ts';

export interface StorePaths {
  root: string;
  partial: string;
  content: string;
}

export function createStorePaths(accountRootPath: string): StorePaths {
  const root = join(accountRootPath, 'cache', 'resource-content');
  return { root, partial: join(root, 'partial'), content: join(root, 'content') };
}

/** Only a valid digest may become part of a path. */
export const isValidContentHash = (contentHash: string) => /^[\da-f]{64}$/.test(contentHash);

/**
 * The digest isn't checked here, and join would resolve a '..' in it, so a value read from a
 * database has to pass isValidContentHash first.
 */
export const getContentPath = (paths: StorePaths, contentHash: string) =>
  join(paths.content, contentHash);

export async function statContent(
  paths: StorePaths,
  contentHash: string,
): Promise<EitherResult<{ status: 'ready'; size: number } | { status: 'missing' }>> {
  try {
    const file = await stat(getContentPath(paths, contentHash));
    // Anything but a regular file, such as a directory of that name, counts as missing.
    return file.isFile() ? ok({ status: 'ready', size: file.size }) : ok({ status: 'missing' });
  } catch (cause) {
    if (isMissing(cause)) return ok({ status: 'missing' });
    const reason = 'Resource content inspection failed';
    return err({ code: GlobalErrCode.IO_READ_FILE_ERROR, reason, cause });
  }
}

/**
 * Hashes chunk by chunk, so memory use doesn't grow with the file. A stream error rejects the
 * promise instead of becoming a result.
 */
export async function calculateStreamHash(stream: Readable): Promise<string> {
  const digest = createHash('sha256');
  for await (const chunk of stream) digest.update(chunk);
  return digest.digest('hex');
}

export const removeFileIfExists = (path: string) =>
  checkRemoval(unlink(path), 'Resource content file removal failed');

export const removeEntryIfExists = (path: string) =>
  checkRemoval(rm(path, { recursive: true }), 'Resource content entry removal failed');

/**
 * A path that is already gone is the wanted state, so removing it twice succeeds both times.
 */
async function checkRemoval(
  removal: Promise<void>,
  reason: string,
): Promise<EitherResult<undefined>> {
  try {
    await removal;
    return ok();
  } catch (cause) {
    return isMissing(cause)
      ? ok()
      : err({ code: GlobalErrCode.IO_UNLINK_FILE_ERROR, reason, cause });
  }
}
