import { join } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import {
  type FileOperationError,
  readDirectory,
  removeDirRecursive,
  unlinkFile,
} from '../../../utils/fileOperations/index.ts';

/** The rest of the process gets at its own files between two groups. */
const groupSize = 16;

/** Removes a directory with all that is in it, without holding the process up; it may be missing. */
export async function removeGently(
  directory: string,
): Promise<EitherResult<void, FileOperationError>> {
  const listed = await readDirectory(directory);
  if (listed.isErr()) {
    return listed.value.errnoException?.code === 'ENOENT' ? ok(undefined) : listed;
  }
  const files: string[] = [];
  for (const entry of listed.value) {
    const path = join(directory, entry.name);
    if (!entry.isDirectory()) files.push(path);
    else {
      const removed = await removeGently(path);
      if (removed.isErr()) return removed;
    }
  }
  for (let first = 0; first < files.length; first += groupSize) {
    const removed = await Promise.all(files.slice(first, first + groupSize).map(unlinkFile));
    const failure = removed.find((result) => result.isErr());
    if (failure) return failure;
  }
  return removeDirRecursive(directory);
}
