/*
 * Checks a finished copy by building a fresh manifest of it, hashing its files and reducing the
 * result to a snapshot that must equal the expected one. Progress is reported after each hashed
 * file, and a cancellation at any stage ends the check without a verdict.
 */
import { isDeepStrictEqual } from 'node:util';
import { err, GlobalErrCode } from 'corvane-err-utils';
import {
  type Cancellable,
  cancelled,
  completed,
  type IsCancellationRequested,
} from './cancellable.ts';
import { buildDirectoryManifest, toPlatformPath } from './directoryManifest.ts';
import { summarizeManifest } from './directorySummary.ts';
import { hashFile } from './hashFile.ts';
import { hashFiles } from './hashFiles.ts';
import { calculateManifestSnapshot, type ManifestSnapshot } from './manifestSnapshot.ts';

export interface VerifyProgress {
  processedBytes: number;
  totalBytes: number;
  processedFiles: number;
  totalFiles: number;
}

/** Reads a whole copy again and compares it with what was to be copied. */
export async function verifyDirectoryContents({
  rootPath,
  expected,
  isCancellationRequested,
  onVerifyProgress,
}: {
  rootPath: string;
  expected: ManifestSnapshot;
  isCancellationRequested: IsCancellationRequested;
  onVerifyProgress: (progress: VerifyProgress) => void;
}): Promise<Cancellable<undefined>> {
  // Listing what is really there, rather than what was expected, lets surplus files show up as a
  // mismatch too.
  const manifest = await buildDirectoryManifest(rootPath, isCancellationRequested);
  if (manifest.isErr()) return manifest;
  if (manifest.value.status === 'cancelled') return cancelled;
  const entries = manifest.value.value;
  const directories = entries.filter((entry) => entry.kind === 'directory');

  const summary = summarizeManifest(entries);
  // The larger sum keeps progress from passing the total: with 100 bytes expected and 120 found,
  // it is 120.
  const totalBytes = Math.max(expected.byteCount, summary.totalBytes);
  const totalFiles = Math.max(expected.fileCount, summary.fileCount);
  let processedBytes = 0;
  let processedFiles = 0;
  const hashed = await hashFiles(
    entries,
    isCancellationRequested,
    async ({ relativePath, size }, isStopRequested) => {
      const digest = await hashFile(toPlatformPath(rootPath, relativePath), isStopRequested);
      if (digest.isErr()) return digest;
      if (digest.value.status === 'cancelled') return cancelled;
      // Nothing is awaited between here and the report, so callbacks that overlap cannot mix up
      // their counts.
      processedBytes += size;
      processedFiles += 1;
      onVerifyProgress({ processedBytes, totalBytes, processedFiles, totalFiles });
      return completed({ size, sha256: digest.value.value });
    },
  );
  if (hashed.isErr()) return hashed;
  if (hashed.value.status === 'cancelled') return cancelled;

  // Directories have no content to hash and are added again here, so that a missing empty one is
  // noticed.
  const found = calculateManifestSnapshot([...directories, ...hashed.value.value]);
  if (isDeepStrictEqual(found, expected)) return completed(undefined);
  return err({
    code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_CONTENT_MISMATCH,
    reason: 'The copied user data does not match the source snapshot.',
  });
}
