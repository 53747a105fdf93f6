import { join } from 'node:path';
import { lstatPath, readDirectory, removeDirRecursive } from '../../utils/fileOperations/index.ts';
import { PREVIEW_CACHE_LIMIT } from '../storage/index.ts';
import {
  type CacheResult,
  previewDirectoryPrefix,
  type StreamSaver,
  saveReadableStreamToCache,
  saveWhole,
} from './savers.ts';

/** Saves files for opening in another program, and keeps only the newest `limit` of them. */
export function createPreviewSaver(
  cacheDir: string,
  limit = PREVIEW_CACHE_LIMIT,
): StreamSaver<CacheResult> {
  return async ({ filename, getStream }) => {
    await removeOldestPreviews(cacheDir, limit - 1);
    return saveWhole(getStream, (stream) =>
      saveReadableStreamToCache({ stream, cacheDir, filename }),
    );
  };
}

/** What cannot be removed now, such as a file that is still open, is tried again next time. */
async function removeOldestPreviews(cacheDir: string, keptCount: number): Promise<void> {
  const entries = await readDirectory(cacheDir);
  const paths = (entries.isOk() ? entries.value : [])
    .filter(({ name }) => name.startsWith(previewDirectoryPrefix))
    .map(({ name }) => join(cacheDir, name));
  if (paths.length <= keptCount) return;
  const dated = await Promise.all(
    paths.map(async (path) => {
      const status = await lstatPath(path);
      return { path, time: status.isOk() ? status.value.mtimeMs : 0 };
    }),
  );
  for (const { path } of dated.sort((a, b) => b.time - a.time).slice(keptCount)) {
    await removeDirRecursive(path);
  }
}
