import { mkdtemp, rm, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { claimDataFolder, type DataFolderClaim, type LaterStart } from './app/singleInstance.ts';
import { waitForFormerBrowser } from './browser/formerBrowser.ts';

/**
 * Makes this process the only one that touches a data folder, also where the browser of a former
 * one still saves there. An application that works in the folder gets the command line instead; the
 * response is then undefined.
 */
export async function holdDataFolder(
  folder: string,
  start: LaterStart,
): Promise<DataFolderClaim | undefined> {
  const claim = await claimDataFolder(folder, start);
  if (claim) await waitForFormerBrowser(join(folder, 'browser'));
  return claim;
}

/** Whether data folders can lie in a directory: Chromium needs links, which FAT volumes lack. */
export async function canHoldDataFolders(directory: string): Promise<boolean> {
  let trial: string | undefined;
  try {
    trial = await mkdtemp(join(directory, '.trial-'));
    await symlink('nowhere', join(trial, 'link'));
    return true;
  } catch {
    return false;
  } finally {
    if (trial) await rm(trial, { recursive: true, force: true });
  }
}
