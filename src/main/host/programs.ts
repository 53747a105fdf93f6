import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The first program of that name on PATH. */
export function findProgram(name: string, environment: NodeJS.ProcessEnv): string | undefined {
  const folders = (environment.PATH ?? '').split(delimiter);
  return folders.map((folder) => join(folder, name)).find((path) => existsSync(path));
}
