import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { compareVersions, validateStrict } from 'compare-versions';

// Loaded before anything else at every start: keep it light.

/** The script that starts an installation, relative to its folder. */
export const entryScript = 'build/main/index.js';

/** Names the version to start; writing this file is what installs an update. */
export const currentVersionFile = 'current';

/**
 * Where updates are unpacked, one folder per version. The original installation is never written
 * to: it may belong to root, and it is what still runs when an update is damaged.
 */
export function getVersionsDirectory(appId: string, home: string, dataHome = ''): string {
  return join(isAbsolute(dataHome) ? dataHome : join(home, '.local/share'), appId, 'versions');
}

/**
 * The entry scripts of the installed update that is newer than the running version, and of the
 * versions before it: one that can't load is passed over.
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
    .map((version) => join(directory, version, entryScript))
    .filter((script) => existsSync(script));
}
