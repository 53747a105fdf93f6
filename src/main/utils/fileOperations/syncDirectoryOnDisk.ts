import { open } from 'node:fs/promises';

/** Flushes a directory's entries to the disk. */
export async function syncDirectoryOnDisk(directoryPath: string): Promise<void> {
  // Windows cannot open a directory for syncing; its file system keeps a journal of the entries.
  if (process.platform === 'win32') return;
  const handle = await open(directoryPath, 'r');
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}
