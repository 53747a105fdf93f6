import { createHash } from 'node:crypto';
import { compareCodeUnits, type DirectoryEntry, type FileEntry } from './directoryManifest.ts';

/** A file whose content has been read. */
export type HashedFileEntry = Pick<FileEntry, 'kind' | 'relativePath' | 'size'> & {
  /** Lower-case hexadecimal digits. */
  sha256: string;
};

/** Stands for all names and contents of a tree: equal trees, and only they, have equal ones. */
export interface ManifestSnapshot {
  fileCount: number;
  directoryCount: number;
  byteCount: number;
  manifestSha256: string;
}

/** Sums a tree up, in whatever order its entries come. */
export function calculateManifestSnapshot(
  entries: readonly (DirectoryEntry | HashedFileEntry)[],
): ManifestSnapshot {
  const digest = createHash('sha256');
  const snapshot = { fileCount: 0, directoryCount: 0, byteCount: 0 };
  for (const entry of entries.toSorted((a, b) =>
    compareCodeUnits(a.relativePath, b.relativePath),
  )) {
    if (entry.kind === 'directory') {
      snapshot.directoryCount += 1;
      digest.update(`d\0${entry.relativePath}\n`);
    } else {
      snapshot.fileCount += 1;
      snapshot.byteCount += entry.size;
      digest.update(`f\0${entry.relativePath}\0${entry.size}\0${entry.sha256}\n`);
    }
  }
  return { ...snapshot, manifestSha256: digest.digest('hex') };
}
