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
import {
  calculateManifestSnapshot,
  type HashedFileEntry,
  type ManifestSnapshot,
} from './manifestSnapshot.ts';

/** The disk saves many small files in one go when they come together. */
const parallelCopies = 32;

/** Copies what a manifest lists into an empty directory, and answers what the copy must equal. */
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
  for (const { relativePath } of directories) {
    const made = await makeDirectory(toPlatformPath(targetPath, relativePath), false, 0o700);
    if (made.isErr()) return fileSystemFailure('Failed to create a copied directory.', made.value);
  }

  const hashed: HashedFileEntry[] = [];
  const waiting = entries.filter((entry) => entry.kind === 'file').values();
  let hasStopped = false;
  async function copyWaitingFiles(): Promise<Cancellable<undefined>> {
    for (const entry of waiting) {
      const { kind, relativePath } = entry;
      const copied = await copyFileWithProgress({
        sourcePath: toPlatformPath(sourcePath, relativePath),
        targetPath: toPlatformPath(targetPath, relativePath),
        entry,
        isCancellationRequested: async () => hasStopped || isCancellationRequested(),
        onBytesCopied,
      });
      if (copied.isErr() || copied.value.status === 'cancelled') {
        hasStopped = true;
        return copied.isErr() ? copied : cancelled;
      }
      hashed.push({ kind, relativePath, ...copied.value.value });
    }
    return completed(undefined);
  }
  const endings = await Promise.all(Array.from({ length: parallelCopies }, copyWaitingFiles));
  // One failure cancels the other copies.
  const failure = endings.find((ending) => ending.isErr());
  if (failure) return failure;
  if (hashed.length < entries.length - directories.length) return cancelled;

  for (const relativePath of ['', ...directories.map((directory) => directory.relativePath)]) {
    const synced = await syncDirectory(toPlatformPath(targetPath, relativePath));
    if (synced.isErr()) {
      return fileSystemFailure('Failed to save a copied directory.', synced.value);
    }
  }
  return completed(calculateManifestSnapshot([...directories, ...hashed]));
}
