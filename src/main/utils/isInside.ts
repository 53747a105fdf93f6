import { isAbsolute, relative, sep } from 'node:path';

/** Whether a path lies below a directory; the directory itself does not. */
export function isInside(path: string, directory: string): boolean {
  const way = relative(directory, path);
  return way !== '' && way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}
