import { statfs } from 'node:fs/promises';

/**
 * What the cache leaves to everything else on this computer. Mail of the last days needs little, and is
 * what a user misses first.
 */
const reservedBytes = { recentMail: 200 * 1024 ** 2, allMail: 2 * 1024 ** 3 };
/** Small disks keep a share of theirs. */
const reservedShare = 0.05;

export type CacheExtent = keyof typeof reservedBytes;

export async function hasRoomForCache(
  directory: string,
  extent: CacheExtent,
  readVolume: (path: string) => Promise<{ bavail: number; blocks: number; bsize: number }> = statfs,
): Promise<boolean> {
  const { bavail, blocks, bsize } = await readVolume(directory);
  return bavail * bsize >= Math.min(reservedBytes[extent], blocks * bsize * reservedShare);
}
