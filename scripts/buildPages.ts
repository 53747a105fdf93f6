import { execFile } from 'node:child_process';
import { rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';

const root = join(import.meta.dirname, '..');

/**
 * Builds the pages of an edition, as people get them, whatever this process runs for. A client that
 * shows the pages meanwhile keeps finding them.
 */
export async function buildPages(edition: string): Promise<void> {
  const pages = join(root, 'dist');
  const next = join(root, `.local/pages-${process.pid}`);
  const vite = join(root, 'node_modules/vite/bin/vite.js');
  const options = ['--outDir', next, '--logLevel', 'warn', '--bypass-lock'];
  const env = { ...process.env, NODE_ENV: 'production', CORVANE_EDITION: edition };
  await promisify(execFile)(process.execPath, [vite, 'build', ...options], { cwd: root, env });
  await rm(pages, { recursive: true, force: true });
  await rename(next, pages);
}
