import { appendFileSync, existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { compareVersions, validateStrict } from 'compare-versions';

// Loaded before anything else at every start: keep it light.

/** The script that starts an installation, relative to its folder. */
export const entryScript = 'build/main/index.js';

/** Names the version to start; writing this file is what installs an update. */
export const currentVersionFile = 'current';

/** In a version's folder from its start until its first window; holds the id of each process. */
const unfinishedStartFile = 'starting';
/** Follows the id of a process that has ended by itself. */
const endedMark = 'ended';

/**
 * Where updates are unpacked, one folder per version. The original installation is never written
 * to: it may belong to root, and it is what still runs when an update is damaged.
 */
export function getVersionsDirectory(appId: string, home: string, dataHome = ''): string {
  return join(isAbsolute(dataHome) ? dataHome : join(home, '.local/share'), appId, 'versions');
}

/**
 * The folders of the installed update that is newer than the running version, and of the versions
 * before it. One whose last start ended before it had a window is left out.
 */
export function findInstalledUpdates(directory: string, runningVersion: string): string[] {
  const pointer = join(directory, currentVersionFile);
  if (!existsSync(pointer)) return [];
  const current = readFileSync(pointer, 'utf8');
  if (!validateStrict(current) || compareVersions(current, runningVersion) <= 0) return [];
  return readdirSync(directory)
    .filter((name) => validateStrict(name) && compareVersions(name, current) <= 0)
    .filter((name) => compareVersions(name, runningVersion) > 0)
    .sort((a, b) => compareVersions(b, a))
    .map((version) => join(directory, version))
    .filter((folder) => hasContent(join(folder, entryScript)) && !hasFailedToStart(folder));
}

/** A power cut can leave empty files behind, which would load without a word. */
const hasContent = (path: string) => Boolean(statSync(path, { throwIfNoEntry: false })?.size);

/** The host's own list would load all of it. */
const endSignals = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;

/** Call it before a version loads, so that the next start knows if this one never gets a window. */
export function beginStart(folder: string): void {
  const path = join(folder, unfinishedStartFile);
  try {
    appendFileSync(path, `\n${process.pid}`);
    process.on('exit', () => {
      if (existsSync(path)) appendFileSync(path, `\n${endedMark}`);
    });
  } catch (error) {
    // A full disk is no reason to start an older version.
    console.error('The start of an update could not be noted:', error);
  }
  for (const signal of endSignals) {
    process.once(signal, () => {
      // From then on, the application quits in its own way.
      if (process.listenerCount(signal) > 0) return;
      confirmStart(folder);
      process.exit(0);
    });
  }
}

/** The version in this folder works, or did not start for a reason that isn't its fault. */
export function confirmStart(folder: string): void {
  rmSync(join(folder, unfinishedStartFile), { force: true });
}

function hasFailedToStart(folder: string): boolean {
  const path = join(folder, unfinishedStartFile);
  if (!existsSync(path)) return false;
  const lines = readFileSync(path, 'utf8').trim().split('\n');
  if (lines.includes(endedMark)) return true;
  // A second start finds the first one still on its way. One that was killed can have been a logout or
  // a power cut; twice in a row, it rather was the version.
  return lines.length > 1 && !existsSync(`/proc/${lines.at(-1)}`);
}
