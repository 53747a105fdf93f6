import { realpath } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

/** The path with the links of its existing part resolved. */
export async function withoutLinks(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch {
    const parent = dirname(path);
    return parent === path ? path : join(await withoutLinks(parent), basename(path));
  }
}
