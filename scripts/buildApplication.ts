import { execFile } from 'node:child_process';
import { mkdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';

const root = join(import.meta.dirname, '..');

/** What starts the built application with Node. */
export const builtApplication = join(root, 'build/main/index.js');

/** Builds an edition as people get it: the main process and its pages. */
export async function buildApplication(edition: string): Promise<void> {
  const vite = ['vite/bin/vite.js', 'build', '--logLevel', 'warn', '--bypass-lock', '--outDir'];
  const rolldown = ['rolldown/bin/cli.mjs', '--config', 'rolldown.config.ts', '--dir'];
  await Promise.all([
    build(edition, vite, join(root, 'dist')),
    build(edition, rolldown, dirname(builtApplication)),
  ]);
}

/** Replaces a folder as a whole, so that a client that runs from it keeps finding its files. */
async function build(edition: string, [tool = '', ...options]: string[], folder: string) {
  const next = join(root, '.local', `${process.pid}-${tool.split('/', 1)}`);
  // The process that asks may be a test, whose pages would come with the checks of development.
  const env = { ...process.env, NODE_ENV: 'production', CORVANE_EDITION: edition };
  const program = join(root, 'node_modules', tool);
  await promisify(execFile)(process.execPath, [program, ...options, next], { cwd: root, env });
  await mkdir(dirname(folder), { recursive: true });
  await rm(folder, { recursive: true, force: true });
  await rename(next, folder);
}
