// The part of the lint that needs resolved paths or our own rules: which folder may import which, and
// what page code does after it has waited. Checks the whole tree, or the given paths.
import { execFileSync } from 'node:child_process';
import { existsSync, globSync, readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { findCycle } from './boundaries/findCycle.ts';
import { findLateEffects } from './boundaries/findLateEffects.ts';
import { findViolation, resolveToFile } from './boundaries/findViolation.ts';

process.chdir(join(import.meta.dirname, '..'));

const dependencies = new Map(
  globSync('packages/*/package.json').map((file) => [
    dirname(file),
    Object.keys(JSON.parse(readFileSync(file, 'utf8')).dependencies ?? {}),
  ]),
);
const getDependencies = (folder: string) => dependencies.get(folder) ?? [];

const files = listSourceFiles();
const problems = [
  ...files.flatMap(checkFile),
  ...files.flatMap(checkLateEffects),
  ...findPackageCycles(),
  ...findImportCycle(),
];
for (const problem of problems) console.error(problem);
process.exitCode = problems.length > 0 ? 1 : 0;

function listSourceFiles(): string[] {
  const listing = [
    'ls-files',
    '--cached',
    '--others',
    '--exclude-standard',
    ...process.argv.slice(2),
  ];
  return execFileSync('git', listing, { encoding: 'utf8' })
    .split('\n')
    .filter((file) => /\.tsx?$/.test(file) && existsSync(file));
}

function checkFile(file: string): string[] {
  return [...listStaticImports(file), ...listDynamicImports(file)].flatMap((specifier) => {
    const violation = findViolation({ file, specifier, getDependencies });
    return violation ? [`${file} imports ${specifier}: ${violation}`] : [];
  });
}

function checkLateEffects(file: string): string[] {
  return findLateEffects(file, readFileSync(file, 'utf8')).map(
    ({ line, name }) =>
      `${file}:${line} calls ${name}() after a wait: ask watchUser() whether the user is still there.`,
  );
}

function listStaticImports(file: string): string[] {
  // The formatter guarantees these forms.
  const pattern =
    /^(?:(?:import|export|\}) [^'\n]*from |import )'([^']+)';|^import .* from '([^']+)' with/gm;
  return findSpecifiers(file, pattern);
}

function listDynamicImports(file: string): string[] {
  return findSpecifiers(file, /\bimport\(\s*'([^']+)'/g);
}

function findSpecifiers(file: string, pattern: RegExp): string[] {
  return [...readFileSync(file, 'utf8').matchAll(pattern)].map(
    ([, ...groups]) => groups.find(Boolean) ?? '',
  );
}

/** The linter finds cycles too, but none that consists of type or lazy imports in part. */
function findImportCycle(): string[] {
  const cycle = findCycle(
    new Map(
      files.map((file) => [
        file,
        [...listStaticImports(file), ...listDynamicImports(file)].flatMap(
          (specifier) => resolveToFile({ file, specifier }) ?? [],
        ),
      ]),
    ),
  );
  return cycle ? [`These files import each other: ${cycle.join(' -> ')}`] : [];
}

function findPackageCycles(): string[] {
  return [...dependencies.keys()].flatMap((folder) => {
    const reachable = new Set(getDependencies(folder));
    for (const name of reachable) {
      for (const next of getDependencies(`packages/${name}`)) reachable.add(next);
    }
    return reachable.has(basename(folder)) ? [`${folder} is part of a dependency cycle.`] : [];
  });
}
