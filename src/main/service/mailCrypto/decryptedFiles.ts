import { mkdirSync, readdirSync, rmSync, unlinkSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Holds what has to lie decrypted on the disk for a while, such as an attachment that is open in
 * another program. Nothing in it outlives the application, not even after a crash.
 */
export const getDecryptedFilesPath = (userRootPath: string): string =>
  join(userRootPath, 'decrypted');

/** Empties the folder. Call it before anything decrypts, and when the application ends. */
export function emptyDecryptedFiles(userRootPath: string): void {
  const path = getDecryptedFilesPath(userRootPath);
  mkdirSync(path, { recursive: true, mode: 0o700 });
  // On Windows, a read-only file may not go with its folder.
  for (const entry of readdirSync(path, { recursive: true, withFileTypes: true })) {
    if (!entry.isDirectory()) unlinkSync(join(entry.parentPath, entry.name));
  }
  rmSync(path, { recursive: true, force: true });
  mkdirSync(path, { recursive: true, mode: 0o700 });
}
