import { readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import type { HostPaths } from '../hostTypes.ts';

/** The folders that the desktop's conventions give to an application. */
export function findPaths(options: {
  applicationPath: string;
  applicationId: string;
  userDataPath?: string | undefined;
  environment: NodeJS.ProcessEnv;
}): HostPaths {
  const { environment, applicationId } = options;
  const home = environment.HOME || homedir();
  const configured = environment.XDG_CONFIG_HOME ?? '';
  // A relative path there has to be ignored.
  const appData = isAbsolute(configured) ? configured : join(home, '.config');
  const userData = options.userDataPath ?? join(appData, applicationId);
  return {
    app: options.applicationPath,
    home,
    appData,
    userData,
    logs: join(userData, 'logs'),
    temp: tmpdir(),
    downloads: findDownloads(appData, home),
  };
}

/** The downloads folder, whose name depends on the language that the system was installed in. */
function findDownloads(appData: string, home: string): string {
  try {
    const folders = readFileSync(join(appData, 'user-dirs.dirs'), 'utf8');
    const path = /^XDG_DOWNLOAD_DIR="(.+)"$/m.exec(folders)?.[1];
    if (path) return path.replace('$HOME', home);
  } catch {
    // Most small desktops have no such file.
  }
  return join(home, 'Downloads');
}
