import { existsSync, readFileSync } from 'node:fs';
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

/** The entry script of an installed update that is newer than the running version. */
export function findInstalledUpdate(directory: string, runningVersion: string): string | undefined {
  const pointer = join(directory, currentVersionFile);
  if (!existsSync(pointer)) return undefined;
  const version = readFileSync(pointer, 'utf8');
  if (!validateStrict(version) || compareVersions(version, runningVersion) <= 0) return undefined;
  const script = join(directory, version, entryScript);
  return existsSync(script) ? script : undefined;
}
