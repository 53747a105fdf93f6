import { randomUUID } from 'node:crypto';
import { open, rename, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { GlobalErrCode } from 'corvane-err-utils';
import { attempt, type FileResult } from './attempt.ts';
import { syncDirectoryOnDisk } from './syncDirectoryOnDisk.ts';

/**
 * Replaces a file's content as a whole: a crash or a full disk leaves either the old content or
 * the new one, never half of it.
 */
export function replaceFile(
  filePath: string,
  content: string | Uint8Array,
  mode = 0o600,
): Promise<FileResult<void>> {
  const reason = `Failed to replace file: ${filePath}.`;
  const code = GlobalErrCode.IO_WRITE_FILE_ERROR;
  return attempt({ code, reason, known: true, withCause: true }, async () => {
    const besides = `${filePath}.${randomUUID()}.tmp`;
    try {
      const handle = await open(besides, 'wx', mode);
      try {
        await handle.writeFile(content);
        await handle.sync();
      } finally {
        await handle.close();
      }
      await rename(besides, filePath);
    } catch (exception) {
      await rm(besides, { force: true });
      throw exception;
    }
    await syncDirectoryOnDisk(dirname(filePath));
  });
}
