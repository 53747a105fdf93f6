/*
 * Decides whether the data may move from one directory to another. validateMigrationPaths first
 * resolves the source, the target and the protected paths, then has
 * validateSafeMigrationPathRelationships compare them, and then asks the file system whether the
 * parent is writable and suitable and the target is empty. The comparison needs resolved paths,
 * since it sees nothing but their text and a link could hide an overlap. The first check that
 * fails ends the validation with its own error.
 */
import { dirname, isAbsolute } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { canHoldDataFolders } from '../../../host/index.ts';
import {
  checkDirectoryWritable,
  lstatPathOrMissing,
  readDirectory,
  resolveRealPath,
} from '../../../utils/fileOperations/index.ts';
import { fileSystemFailure } from '../fileSystemFailure.ts';
import {
  pathsOverlap,
  type ResolvedCandidate,
  resolveCandidatePath,
  resolveProtectedPaths,
} from '../pathRules.ts';

/** The directory, beside the target, in which a copy grows until it is known to be whole. */
export function resolveUserDataMigrationStagingPath({
  targetPath,
  operationId,
}: {
  targetPath: string;
  operationId: string;
}): string {
  // The target /data/CorvaneData and the operation 7 give /data/CorvaneData.migrating-7, which has
  // the same parent as the target.
  return `${targetPath}.migrating-${operationId}`;
}

/** Refuses places whose data a move could harm; looks at the paths only. */
export function validateSafeMigrationPathRelationships({
  sourcePath,
  targetPath,
  protectedPaths,
}: {
  sourcePath: string;
  targetPath: string;
  protectedPaths: readonly string[];
}): EitherResult<undefined> {
  // removeLeftovers uses these same rules to choose which directories it deletes. Whoever loosens
  // a rule here also widens what may be removed there.
  const places = [sourcePath, targetPath];
  if (!places.every((path) => isAbsolute(path))) {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_PATH_NOT_ABSOLUTE,
      reason: 'Migration source and target must be absolute paths.',
    });
  }
  // A root is its own parent: dirname of "/" is "/" again, while dirname of "/data" is "/".
  if (places.some((path) => dirname(path) === path)) {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_VOLUME_ROOT_NOT_ALLOWED,
      reason: 'The source and target user data directories must not be volume roots.',
    });
  }
  if (pathsOverlap(sourcePath, targetPath)) {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_SOURCE_TARGET_OVERLAP,
      reason: 'Source and target user data directories must not overlap.',
    });
  }
  // Each protected path is held against both places, so a protected directory may overlap neither
  // the source nor the target.
  if (protectedPaths.some((path) => places.some((place) => pathsOverlap(place, path)))) {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_PROTECTED_PATH_CONFLICT,
      reason: 'The migration source or target overlaps a protected application directory.',
    });
  }
  return ok();
}

/** Resolves the directory that is to become the root; only its parent has to exist. */
export async function resolveMigrationTargetPath(
  targetPath: string,
): Promise<EitherResult<ResolvedCandidate>> {
  // Looks at the parent alone, so a target that does not exist yet is no error, while a missing
  // parent gets an error code of its own.
  const parent = await lstatPathOrMissing(dirname(targetPath));
  if (parent.isErr()) {
    return fileSystemFailure(
      'Failed to inspect the migration target parent directory.',
      parent.value,
    );
  }
  if (!parent.value) {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_PATH_NOT_FOUND,
      reason: 'The migration target parent directory does not exist.',
    });
  }
  return resolveCandidatePath(targetPath);
}

/** Checks a move before anything is written; the response has both places without links. */
export async function validateMigrationPaths({
  sourcePath,
  targetPath,
  protectedPaths,
}: {
  sourcePath: string;
  targetPath: string;
  protectedPaths: readonly string[];
}): Promise<EitherResult<{ sourcePath: string; targetPath: string }>> {
  // The root was checked when it was opened; the default one may lie in a linked home directory.
  const source = await resolveRealPath(sourcePath);
  if (source.isErr()) {
    return fileSystemFailure('Failed to resolve the user data directory.', source.value);
  }
  const target = await resolveMigrationTargetPath(targetPath);
  if (target.isErr()) return target;
  const resolvedProtected = await resolveProtectedPaths(protectedPaths);
  if (resolvedProtected.isErr()) return resolvedProtected;
  // These resolved places are what the caller gets back and has to go on with; the paths that were
  // passed in may still contain links.
  const places = { sourcePath: source.value, targetPath: target.value.resolvedPath };
  const related = validateSafeMigrationPathRelationships({
    ...places,
    protectedPaths: resolvedProtected.value,
  });
  if (related.isErr()) return related;

  // Asked of the parent, because the target may be missing and because the staging directory is
  // made beside it.
  const writable = await checkDirectoryWritable(dirname(places.targetPath));
  if (writable.isErr()) {
    return fileSystemFailure('The selected directory is not writable.', writable.value);
  }
  // Being writable is not enough: the file system below the parent must also be able to hold the
  // data folders.
  if (!(await canHoldDataFolders(dirname(places.targetPath)))) {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_INVALID_LOCATION,
      reason: 'The file system of the selected directory cannot hold the user data.',
    });
  }
  // A missing target and an empty directory are both accepted; a single entry of any kind is
  // enough to refuse the target.
  if (!target.value.exists) return ok(places);
  const present = await readDirectory(places.targetPath);
  if (present.isErr()) {
    return fileSystemFailure('Failed to list the migration target.', present.value);
  }
  if (present.value.length === 0) return ok(places);
  return err({
    code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_INVALID_LOCATION,
    reason: `The migration target is not empty: ${places.targetPath}.`,
  });
}
