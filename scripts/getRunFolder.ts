import { rmSync } from 'node:fs';
import { join } from 'node:path';

/** A path below `parent`, a folder of the checkout, that belongs to this process and is removed when it exits. */
export function getRunFolder(parent: string): string {
  const folder = join(import.meta.dirname, '..', parent, String(process.pid));
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
  return folder;
}
