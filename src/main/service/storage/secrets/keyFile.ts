import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isMissing, replaceFile } from '../../../utils/fileOperations/index.ts';

export const keyLength = 32;

/**
 * Reads the key of a file that only its owner can read. A damaged file is replaced by its copy, a
 * missing one by a new key.
 */
export async function readKeyFile(path: string): Promise<EitherResult<Buffer>> {
  const copyPath = `${path}-copy`;
  let key = randomBytes(keyLength);
  try {
    const stored = await readFile(path);
    if (stored.length === keyLength) {
      if (!existsSync(copyPath)) await replaceFile(copyPath, stored);
      return ok(stored);
    }
    const copy = existsSync(copyPath) ? await readFile(copyPath) : undefined;
    if (copy?.length === keyLength) key = copy;
  } catch (cause) {
    if (!isMissing(cause)) {
      return err({
        code: GlobalErrCode.IO_READ_FILE_ERROR,
        reason: `the key file ${path} can't be read`,
        cause,
      });
    }
  }
  const written = await replaceFile(path, key);
  if (written.isErr()) return written;
  await replaceFile(copyPath, key);
  return ok(key);
}
