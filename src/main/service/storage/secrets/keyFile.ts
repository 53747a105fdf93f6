import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isMissing, replaceFile } from '../../../utils/fileOperations/index.ts';

export const keyLength = 32;

/** Reads the key of a file that only its owner can read; makes both when the file holds none. */
export async function readKeyFile(path: string): Promise<EitherResult<Buffer>> {
  try {
    const key = await readFile(path);
    if (key.length === keyLength) return ok(key);
  } catch (cause) {
    if (!isMissing(cause)) {
      return err({
        code: GlobalErrCode.IO_READ_FILE_ERROR,
        reason: `the key file ${path} can't be read`,
        cause,
      });
    }
  }
  const key = randomBytes(keyLength);
  const written = await replaceFile(path, key);
  return written.applyOnOk(() => key);
}
