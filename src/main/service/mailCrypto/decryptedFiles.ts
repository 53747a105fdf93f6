import { mkdirSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { removeDirRecursive } from '../../utils/fileOperations/index.ts';
import { openedFilePrefix, removeOpenedFile } from '../openedFiles/openedFiles.ts';

/**
 * Holds what has to lie decrypted on the disk for a while, such as an attachment that is open in
 * another program. Nothing that the client writes there outlives it, not even after a crash.
 */
export const getDecryptedFilesPath = (userRootPath: string): string =>
  join(userRootPath, 'decrypted');

/**
 * Deletes what the client has decrypted so far, but not what other programs have saved there. Call it when
 * the application starts and ends.
 */
export async function emptyDecryptedFiles(userRootPath: string): Promise<void> {
  const path = getDecryptedFilesPath(userRootPath);
  mkdirSync(path, { recursive: true, mode: 0o700 });
  // Listed before anything else can be decrypted.
  for (const name of readdirSync(path)) {
    const remove = name.startsWith(openedFilePrefix) ? removeOpenedFile : removeDirRecursive;
    await remove(join(path, name));
  }
}
