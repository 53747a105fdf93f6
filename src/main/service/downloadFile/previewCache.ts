import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { getFileSize, lstatPath, readDirectory } from '../../utils/fileOperations/index.ts';
import { removeOpenedFile } from '../openedFiles/openedFiles.ts';
import { PREVIEW_CACHE_LIMIT } from '../storage/index.ts';
import {
  type CacheResult,
  type StreamSaver,
  saveReadableStreamToCache,
  saveWhole,
} from './savers.ts';

const maxCachedBytes = 1024 ** 3;
/** Nobody can cancel this wait for a lost connection. */
const maxLossMs = 60_000;
/** Another program may still show what was opened since, however large. */
const shownMs = 24 * 60 * 60_000;

/**
 * Saves files for opening in another program, and keeps only the newest `limit` of them, and of those of
 * earlier days as many as fit into `maxBytes`.
 */
export function createPreviewSaver(
  cacheDir: string,
  { limit = PREVIEW_CACHE_LIMIT, maxBytes = maxCachedBytes } = {},
): StreamSaver<CacheResult> {
  return async ({ filename, getStream }) => {
    await removeOldestPreviews(cacheDir, limit - 1, maxBytes);
    const save = (stream: Readable) => saveReadableStreamToCache({ stream, cacheDir, filename });
    return saveWhole(getStream, save, { maxLossMs });
  };
}

/** What cannot be removed now, such as a file that is still open, is tried again next time. */
async function removeOldestPreviews(
  cacheDir: string,
  keptCount: number,
  maxBytes: number,
): Promise<void> {
  const entries = await readDirectory(cacheDir);
  const previews = await Promise.all(
    (entries.isOk() ? entries.value : [])
      .filter((entry) => entry.isDirectory())
      .map(({ name }) => describePreview(join(cacheDir, name))),
  );
  let bytes = 0;
  for (const [index, { path, time, size }] of previews.sort((a, b) => b.time - a.time).entries()) {
    bytes += size;
    const isTooLarge = bytes > maxBytes && time < Date.now() - shownMs;
    if (index >= keptCount || isTooLarge) await removeOpenedFile(path);
  }
}

async function describePreview(path: string) {
  const [status, files] = await Promise.all([lstatPath(path), readDirectory(path)]);
  const sizes = await Promise.all(
    (files.isOk() ? files.value : []).map(({ name }) => getFileSize(join(path, name))),
  );
  return {
    path,
    time: status.isOk() ? status.value.mtimeMs : 0,
    size: sizes.reduce((sum, size) => sum + (size.isOk() ? size.value : 0), 0),
  };
}
