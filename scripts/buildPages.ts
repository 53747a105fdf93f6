import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';

const root = join(import.meta.dirname, '..');

/** Builds the pages of an edition, as people get them, whatever this process runs for. */
export async function buildPages(edition: string): Promise<void> {
  const env = { ...process.env, NODE_ENV: 'production', CORVANE_EDITION: edition };
  const vite = join(root, 'node_modules/vite/bin/vite.js');
  await promisify(execFile)(process.execPath, [vite, 'build', '--logLevel', 'warn'], {
    cwd: root,
    env,
  });
}
