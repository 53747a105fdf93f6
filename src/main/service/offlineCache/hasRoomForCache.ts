import { statfs } from 'node:fs/promises';

/** What the cache leaves to everything else on this computer. Small disks keep a share of theirs. */
const reservedBytes = 2 * 1024 ** 3;
const reservedShare = 0.05;

export async function hasRoomForCache(
  directory: string,
  readVolume: (path: string) => Promise<{ bavail: number; blocks: number; bsize: number }> = statfs,
): Promise<boolean> {
  const { bavail, blocks, bsize } = await readVolume(directory);
  return bavail * bsize > Math.min(reservedBytes, blocks * bsize * reservedShare);
}
