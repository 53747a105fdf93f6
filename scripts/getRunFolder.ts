import { rmSync } from 'node:fs';
import { join } from 'node:path';

/** A path inside the checkout that belongs to this process and is removed when it exits. */
export function getRunFolder(purpose: string): string {
  const folder = join(import.meta.dirname, '../.local', purpose, String(process.pid));
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
  return folder;
}
