import { createHash, randomBytes } from 'node:crypto';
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
  try {
    const key = await readFile(path);
    const copy = existsSync(copyPath) ? parseCopy(await readFile(copyPath)) : undefined;
    if (copy && !copy.equals(key)) return (await replaceFile(path, copy)).applyOnOk(() => copy);
    if (key.length === keyLength) {
      if (!copy) await replaceFile(copyPath, createCopy(key));
      return ok(key);
    }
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
  // The copy comes first: where both exist and differ, it is the file that is damaged.
  await replaceFile(copyPath, createCopy(key));
  const written = await replaceFile(path, key);
  return written.applyOnOk(() => key);
}

/** A copy ends with a checksum: a damaged key looks like any other. */
const createCopy = (key: Buffer) => Buffer.concat([key, createHash('sha256').update(key).digest()]);

function parseCopy(copy: Buffer): Buffer | undefined {
  const key = copy.subarray(0, keyLength);
  return createCopy(key).equals(copy) ? key : undefined;
}
