import { execFile } from 'node:child_process';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { getRunFolder } from './getRunFolder.ts';

export { launchVariables } from '../src/main/host/app/launchVariables.ts';

const root = join(import.meta.dirname, '..');

/** The entry script of the build that this process, or its parent, has made. */
export function builtApplication(): string {
  return join(process.env.CORVANE_BUILD_FOLDER ?? root, 'build/main/index.js');
}

/**
 * The arguments with which Node runs the build. Left alone, Node collects 128 MB of short-lived
 * objects at a time, which holds the event loop for up to 100 ms. The compilers between interpreter
 * and optimised code take 4 MB, and save the main process no time. By default, V8 optimises a
 * function after 3,000 calls, or 500 for loops. A start reaches that in functions that are hardly
 * called again, while long work still reaches the higher counts early.
 */
export const getApplicationArguments = () => [
  '--max-semi-space-size=2',
  '--no-sparkplug',
  '--no-maglev',
  '--invocation-count-for-turbofan=10000',
  '--invocation-count-for-osr=5000',
  builtApplication(),
];

/**
 * Builds an edition as users get it: the main process into `build`, the pages into `dist`. With
 * "development", React reports misuse to the pages' consoles.
 */
export async function buildApplication(
  edition: string,
  folder = root,
  mode: 'production' | 'development' = 'production',
): Promise<void> {
  await import('./writeContracts.ts');
  const vite = ['vite/bin/vite.js', 'build', '--logLevel', 'warn', '--bypass-lock', '--outDir'];
  const rolldown = ['rolldown/bin/cli.mjs', '--config', 'rolldown.config.ts', '--dir'];
  await Promise.all([
    build(edition, mode, vite, join(folder, 'dist')),
    build(edition, mode, rolldown, join(folder, 'build/main')),
  ]);
}

/**
 * Builds the local edition into a folder that lasts as long as this process, so that other runs in
 * the same checkout never replace the files of a running client. Builds once per process.
 */
export async function buildForThisRun(): Promise<void> {
  if (process.env.CORVANE_BUILD_FOLDER) return;
  const folder = getRunFolder('.local/builds');
  await buildApplication('local', folder);
  process.env.CORVANE_BUILD_FOLDER = folder;
}

async function build(
  edition: string,
  mode: string,
  [tool = '', ...options]: string[],
  folder: string,
) {
  // Set in any case, because test runners have their own NODE_ENV.
  const env = { ...process.env, NODE_ENV: mode, CORVANE_EDITION: edition };
  const program = join(root, 'node_modules', tool);
  rmSync(folder, { recursive: true, force: true });
  await promisify(execFile)(process.execPath, [program, ...options, folder], { cwd: root, env });
}
