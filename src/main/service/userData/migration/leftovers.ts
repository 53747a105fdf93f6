import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import { resolveRealPath, unlinkFile } from '../../../utils/fileOperations/index.ts';
import type { UserDataLocationStore } from '../userDataLocation.ts';
import { writeSystemFile } from '../writeSystemFile.ts';
import { validateSafeMigrationPathRelationships } from './migrationPaths.ts';
import { removeGently } from './removeGently.ts';

/**
 * Remembers, over crashes too, which directories a move leaves behind. The list takes the place of
 * the former one. It may name the root in use: that is never removed.
 */
export function rememberLeftovers(
  { userDataMigrationSystemDir }: UserDataLocationStore,
  paths: readonly string[],
): Promise<EitherResult<void>> {
  return writeSystemFile(
    listFile(userDataMigrationSystemDir),
    paths,
    'Failed to save what a migration leaves behind.',
  );
}

/** Removes what earlier moves have left: half a copy, or the former root after a whole one. */
export async function removeLeftovers(
  location: UserDataLocationStore,
  rootInUse: string,
): Promise<EitherResult<void>> {
  const file = listFile(location.userDataMigrationSystemDir);
  const paths = await readList(file);
  if (!paths) return ok(undefined);
  const activePath = await location.readActivePathOrDefault();
  if (activePath.isErr()) return activePath;

  const kept: string[] = [];
  for (const root of [activePath.value, rootInUse]) {
    const resolved = await resolveRealPath(root);
    if (resolved.isErr()) return resolved;
    kept.push(resolved.value);
  }
  const removable = paths.filter((targetPath) =>
    kept.every((sourcePath) =>
      validateSafeMigrationPathRelationships({
        sourcePath,
        targetPath,
        protectedPaths: [location.userDataMigrationSystemDir],
      }).isOk(),
    ),
  );
  // Whoever goes back to the former root one day must find the present one untouched.
  const remembered = await rememberLeftovers(location, removable);
  if (remembered.isErr()) return remembered;
  for (const path of removable) {
    const removed = await removeGently(path);
    if (removed.isErr()) return removed;
  }
  return unlinkFile(file);
}

function listFile(directory: string): string {
  return join(directory, 'user-data-leftovers.json');
}

/** Absent when there is nothing to remove, or no telling what. */
async function readList(file: string): Promise<string[] | undefined> {
  try {
    const paths: unknown = JSON.parse(await readFile(file, 'utf8'));
    return Array.isArray(paths) ? paths.filter((path) => typeof path === 'string') : undefined;
  } catch {
    return undefined;
  }
}
