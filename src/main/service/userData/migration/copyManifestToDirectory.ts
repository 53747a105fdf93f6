/*
 * Rebuilds a listed tree below a target directory and sums up what was really copied. It works in
 * three passes: all directories are made, then hashFiles runs copyFileWithProgress for several
 * files at a time, then the directories are synced. The files come back in the order in which they
 * finish, which does no harm because the snapshot sorts its entries.
 */
import { makeDirectory, syncDirectory } from '../../../utils/fileOperations/index.ts';
import { fileSystemFailure } from '../fileSystemFailure.ts';
import {
  type Cancellable,
  cancelled,
  completed,
  type IsCancellationRequested,
} from './cancellable.ts';
import { copyFileWithProgress } from './copyFileWithProgress.ts';
import { type ManifestEntry, toPlatformPath } from './directoryManifest.ts';
import { hashFiles } from './hashFiles.ts';
import { calculateManifestSnapshot, type ManifestSnapshot } from './manifestSnapshot.ts';

/** Copies what a manifest lists into an empty directory, and returns what the copy must equal. */
export async function copyManifestToDirectory({
  sourcePath,
  targetPath,
  entries,
  isCancellationRequested,
  onBytesCopied,
}: {
  sourcePath: string;
  targetPath: string;
  entries: readonly ManifestEntry[];
  isCancellationRequested: IsCancellationRequested;
  onBytesCopied: (bytes: number) => void;
}): Promise<Cancellable<ManifestSnapshot>> {
  const directories = entries.filter((entry) => entry.kind === 'directory');
  // The manifest lists a directory before what it holds and the filter keeps that order, so a
  // parent exists when its child is made.
  for (const { relativePath } of directories) {
    const made = await makeDirectory(toPlatformPath(targetPath, relativePath), false, 0o700);
    if (made.isErr()) return fileSystemFailure('Failed to create a copied directory.', made.value);
  }

  const hashed = await hashFiles(entries, isCancellationRequested, (entry, isStopRequested) =>
    copyFileWithProgress({
      sourcePath: toPlatformPath(sourcePath, entry.relativePath),
      targetPath: toPlatformPath(targetPath, entry.relativePath),
      entry,
      isCancellationRequested: isStopRequested,
      onBytesCopied,
    }),
  );
  if (hashed.isErr()) return hashed;
  if (hashed.value.status === 'cancelled') return cancelled;

  // The empty path stands for the target itself, as joining it to the root gives the root. This
  // pass comes last because the names of the new files and directories must be in place before
  // their parents are synced.
  for (const relativePath of ['', ...directories.map((directory) => directory.relativePath)]) {
    const synced = await syncDirectory(toPlatformPath(targetPath, relativePath));
    if (synced.isErr()) {
      return fileSystemFailure('Failed to save a copied directory.', synced.value);
    }
  }
  return completed(calculateManifestSnapshot([...directories, ...hashed.value.value]));
}
