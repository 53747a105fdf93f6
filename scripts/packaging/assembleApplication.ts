import { existsSync } from 'node:fs';
import { cp, mkdir, readFile, rm } from 'node:fs/promises';
import { basename, dirname, join, relative } from 'node:path';
import { runtimeLibraries } from './runtimeLibraries.ts';

const modules = join(import.meta.dirname, '../../node_modules');

/** Parts of libraries that only their own development needs. */
const superfluous =
  /^(?:deps|docs|examples|scripts|src|test|website|\.github)$|\.(?:gyp|map|md|ts|txt)$/;

/**
 * Puts a built application into a folder of its own, with the libraries that it loads from disk:
 * what an installation runs, apart from Node.
 */
export async function assembleApplication(built: string, target: string): Promise<void> {
  await rm(target, { recursive: true, force: true });
  await mkdir(target, { recursive: true });
  for (const name of ['build', 'dist', 'resources']) {
    await cp(join(built, name), join(target, name), { recursive: true });
  }
  const copied = new Set<string>();
  for (const name of runtimeLibraries) await copyLibrary(name, modules, copied, target);
}

/** Copies a library and all that it needs, each to its place below `node_modules`. */
async function copyLibrary(name: string, from: string, copied: Set<string>, target: string) {
  const folder = findLibrary(name, from);
  // Optional libraries for other systems are not there.
  if (!folder || copied.has(folder)) return;
  copied.add(folder);
  await cp(folder, join(target, 'node_modules', relative(modules, folder)), {
    recursive: true,
    filter: (path) => path === folder || isNeeded(path, folder),
  });
  const manifest = JSON.parse(await readFile(join(folder, 'package.json'), 'utf8'));
  const needed = { ...manifest.dependencies, ...manifest.optionalDependencies };
  for (const each of Object.keys(needed)) {
    // Only compilers read it.
    if (each !== 'node-addon-api') await copyLibrary(each, folder, copied, target);
  }
}

function isNeeded(path: string, library: string): boolean {
  // A library's own libraries are copied for themselves.
  if (relative(library, path).startsWith('node_modules')) return false;
  const isForeign =
    basename(dirname(path)) === 'prebuilds' &&
    !basename(path).startsWith(`${process.platform}-${process.arch}`);
  return !isForeign && !superfluous.test(basename(path));
}

/** Looks where Node would: in the folder's own modules, then in those above it. */
function findLibrary(name: string, from: string): string | undefined {
  for (let folder = from; folder.startsWith(modules); folder = dirname(folder)) {
    const path = basename(folder) === 'node_modules' ? folder : join(folder, 'node_modules');
    if (existsSync(join(path, name))) return join(path, name);
  }
  return undefined;
}
