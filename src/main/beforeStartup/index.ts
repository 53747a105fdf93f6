import { dirname } from 'node:path';
import { getLogger } from '../monitor/logger.ts';
import { isWindows } from '../utils/platform.ts';
import { setupAppStartupTimestamp } from './startupTimestamp.ts';

export { getAppRunningTime } from './startupTimestamp.ts';

const nothingToUndo = () => undefined;

/** Runs before anything else; what it returns undoes it. */
export function beforeStartup(): () => void {
  getLogger('main.index').debug('beforeStartup');
  setupAppStartupTimestamp();
  return isWindows ? searchLibrariesBeside(process.execPath, process.env) : nothingToUndo;
}

/** Lets native modules find the libraries that lie beside the executable. */
export function searchLibrariesBeside(
  executable: string,
  environment: Record<string, string | undefined>,
): () => void {
  const { Path: previous } = environment;
  environment.Path = `${dirname(executable)};${previous ?? ''}`;
  return () => {
    if (previous === undefined) delete environment.Path;
    else environment.Path = previous;
  };
}
