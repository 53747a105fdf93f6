/*
 * Decides whether a directory may hold the user data, by comparing paths and by inspecting what
 * lies on the disk. The widest check is validateSafeActiveUserDataPath: it resolves the candidate,
 * then the protected directories, and refuses any overlap between them. Both go through
 * resolveCandidatePath, which climbs to the nearest ancestor that exists and has resolveExisting
 * check that one for links. Failures travel back as error results rather than exceptions.
 */
import { dirname, isAbsolute, join, normalize, relative, resolve, sep } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  lstatPath,
  lstatPathOrMissing,
  resolveRealPath,
} from '../../utils/fileOperations/index.ts';
import { isInside } from '../../utils/isInside.ts';
import { fileSystemFailure } from './fileSystemFailure.ts';

const {
  DESKTOP_USER_DATA_MIGRATION_INVALID_LOCATION: INVALID_LOCATION,
  DESKTOP_USER_DATA_MIGRATION_PATH_NOT_DIRECTORY: PATH_NOT_DIRECTORY,
  DESKTOP_USER_DATA_MIGRATION_PATH_NOT_FOUND: PATH_NOT_FOUND,
  DESKTOP_USER_DATA_MIGRATION_PROTECTED_PATH_CONFLICT: PROTECTED_PATH_CONFLICT,
  DESKTOP_USER_DATA_MIGRATION_SOURCE_UNAVAILABLE: SOURCE_UNAVAILABLE,
  DESKTOP_USER_DATA_MIGRATION_SYMBOLIC_LINK_NOT_SUPPORTED: SYMBOLIC_LINK_NOT_SUPPORTED,
} = GlobalErrCode;

/** A directory that may not exist yet, with all links above it resolved. */
export interface ResolvedCandidate {
  resolvedPath: string;
  exists: boolean;
}

/** Whether two paths are the same, or one lies inside the other. */
export function pathsOverlap(one: string, other: string): boolean {
  const [a, b] = [comparable(one), comparable(other)];
  // Both directions are tried, so the order of the arguments does not matter: /a/b overlaps /a/b/c
  // either way, but not /a/bc.
  return a === b || isInside(a, b) || isInside(b, a);
}

/** Refuses an existing path that is, or lies below, a symbolic link. */
export async function validateNoLinkedPathComponents(
  path: string,
): Promise<EitherResult<undefined>> {
  // Reversed to run from the top down, so /a/b/c gives /a, /a/b, /a/b/c, and the failure nearest
  // the volume's root is the one reported.
  const prefixes = ancestorsOf(resolve(path)).reverse();
  const statuses = await Promise.all(prefixes.map(lstatPath));
  for (const status of statuses) {
    if (status.isErr()) {
      return fileSystemFailure('Failed to inspect a migration path component.', status.value);
    }
    if (status.value.isSymbolicLink()) {
      return err({
        code: SYMBOLIC_LINK_NOT_SUPPORTED,
        reason: 'Linked path components are not supported for user data migration.',
      });
    }
  }
  return ok();
}

/** Resolves a directory that may be missing from its deepest existing ancestor. */
export async function resolveCandidatePath(path: string): Promise<EitherResult<ResolvedCandidate>> {
  const missing: string[] = [];
  // The root is added by hand because ancestorsOf leaves it out; without it, a path whose first
  // component is missing would find no existing ancestor.
  for (const ancestor of [...ancestorsOf(resolve(path)), resolve(path, sep)]) {
    const status = await lstatPathOrMissing(ancestor);
    if (status.isErr()) {
      return fileSystemFailure('Failed to inspect a migration path candidate.', status.value);
    }
    // This sees the link itself, so a link whose target is gone is refused here instead of
    // counting as a missing directory.
    if (status.value?.isSymbolicLink()) {
      return err({
        code: SYMBOLIC_LINK_NOT_SUPPORTED,
        reason: 'A migration path ancestor is linked.',
      });
    }
    if (status.value && !status.value.isDirectory()) {
      return err({
        code: PATH_NOT_DIRECTORY,
        reason: 'A migration path ancestor is not a regular directory.',
      });
    }
    // With only /a/b on the disk, /a/b/c/d arrives here with ancestor /a/b and missing c, d.
    if (status.value) return resolveExisting(ancestor, missing);
    // The climb meets the deepest name first, so each later one goes in front to keep the names in
    // path order.
    missing.unshift(relative(dirname(ancestor), ancestor));
  }
  // Reached only when even the volume's root is missing, such as a Windows drive that is not
  // connected.
  return err({ code: PATH_NOT_FOUND, reason: 'The directory does not exist.' });
}

/** Resolves directories that the user-data root must not touch; they may be missing. */
export async function resolveProtectedPaths(
  paths: readonly string[],
): Promise<EitherResult<string[]>> {
  const candidates = await Promise.all(paths.map(resolveCandidatePath));
  const resolved: string[] = [];
  // The lookups run side by side, but their results are read in the order of the input, so the
  // first failure in that order is returned.
  for (const candidate of candidates) {
    if (candidate.isErr()) return candidate;
    resolved.push(candidate.value.resolvedPath);
  }
  return ok(resolved);
}

/** Checks that a directory can serve as the user-data root, and tells whether it exists. */
export async function validateSafeActiveUserDataPath(options: {
  activePath: string;
  protectedPaths: readonly string[];
  allowMissing: boolean;
}): Promise<EitherResult<{ exists: boolean }>> {
  const { activePath, protectedPaths, allowMissing } = options;
  // The parent of a volume's root is the root itself, which is how the second test recognises it.
  if (!isAbsolute(activePath) || dirname(activePath) === activePath) {
    return err({
      code: INVALID_LOCATION,
      reason: 'The active user data path must be an absolute non-root directory.',
    });
  }
  const candidate = await resolveCandidatePath(activePath);
  if (candidate.isErr()) return candidate;
  const { exists, resolvedPath } = candidate.value;
  if (!exists && !allowMissing) {
    return err({
      code: SOURCE_UNAVAILABLE,
      reason: 'The configured user data directory is unavailable.',
    });
  }
  // Protected directories are resolved in the same way as the candidate, so that real paths are
  // compared with real paths. One that is linked fails the whole check.
  const resolvedProtected = await resolveProtectedPaths(protectedPaths);
  if (resolvedProtected.isErr()) return resolvedProtected;
  if (resolvedProtected.value.some((path) => pathsOverlap(path, resolvedPath))) {
    return err({
      code: PROTECTED_PATH_CONFLICT,
      reason: 'The active user data path overlaps a protected application directory.',
    });
  }
  return ok({ exists });
}

async function resolveExisting(
  directory: string,
  missing: readonly string[],
): Promise<EitherResult<ResolvedCandidate>> {
  // The climb stopped at the deepest existing entry, so the levels above it have not been
  // inspected for links yet.
  const unlinked = await validateNoLinkedPathComponents(directory);
  if (unlinked.isErr()) return unlinked;
  const realPath = await resolveRealPath(directory);
  if (realPath.isErr()) {
    return fileSystemFailure('Failed to resolve the real migration path.', realPath.value);
  }
  return ok({ resolvedPath: join(realPath.value, ...missing), exists: missing.length === 0 });
}

/** The path itself, its parent and so on, without the volume's root. */
function ancestorsOf(path: string): string[] {
  const ancestors: string[] = [];
  // For /a/b this yields /a/b and /a; for the root itself it yields nothing.
  for (let current = path; dirname(current) !== current; current = dirname(current)) {
    ancestors.push(current);
  }
  return ancestors;
}

function comparable(path: string): string {
  const normalized = normalize(path);
  return process.platform === 'win32' ? normalized.toLocaleLowerCase('en-US') : normalized;
}
