import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { buildDirectoryManifest, type ManifestEntry } from './directoryManifest.ts';

export interface DirectorySummary {
  fileCount: number;
  totalBytes: number;
}

/** Counts what a move of the data below a root would have to copy. */
export async function scanUserDataDirectorySummary(
  rootPath: string,
): Promise<EitherResult<DirectorySummary>> {
  const manifest = await buildDirectoryManifest(rootPath, async () => false);
  if (manifest.isErr()) return manifest;
  if (manifest.value.status === 'cancelled') {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_STATE_CONFLICT,
      reason: 'The non-cancellable summary scan was cancelled unexpectedly.',
    });
  }
  return ok(summarizeManifest(manifest.value.value));
}

/** Counts the files that a manifest lists, and their bytes. */
export function summarizeManifest(entries: readonly ManifestEntry[]): DirectorySummary {
  const files = entries.filter((entry) => entry.kind === 'file');
  return { fileCount: files.length, totalBytes: files.reduce((sum, { size }) => sum + size, 0) };
}
