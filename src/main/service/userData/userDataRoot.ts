import { isAbsolute, normalize } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { makeDirectory } from '../../utils/fileOperations/index.ts';
import { fileSystemFailure } from './fileSystemFailure.ts';
import { validateSafeActiveUserDataPath } from './pathRules.ts';
import { withoutLinks } from './withoutLinks.ts';

let activeRoot: string | undefined;

/** Fixes the user-data root for the life of the process; later calls must name the same one. */
export function initializeUserRootDataPath(path: string): EitherResult<undefined> {
  const normalized = normalize(path);
  if (!isAbsolute(normalized)) {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_INVALID_LOCATION,
      reason: 'The active user data root must be an absolute path.',
    });
  }
  if (activeRoot !== undefined && activeRoot !== normalized) {
    return err({
      code: GlobalErrCode.DESKTOP_USER_DATA_MIGRATION_STATE_CONFLICT,
      reason: 'The active user data root cannot change during the process lifetime.',
    });
  }
  activeRoot = normalized;
  return ok();
}

/** The directory below which this installation keeps its data. */
export function getUserRootDataPath(): string {
  if (activeRoot === undefined) throw new Error('The user data root is asked for before it is set');
  return activeRoot;
}

/** Finds the user-data root of a normal start, checks it, and creates the default one. */
export async function resolveNormalModeUserDataStartup(options: {
  readConfiguredActivePath: () => Promise<EitherResult<string | undefined>>;
  defaultUserDataPath: string;
  protectedPaths: readonly string[];
}): Promise<EitherResult<{ activePath: string }>> {
  const configured = await options.readConfiguredActivePath();
  if (configured.isErr()) return configured;
  const usesDefault = configured.value === undefined;
  const activePath = normalize(configured.value ?? options.defaultUserDataPath);

  const validated = await validateSafeActiveUserDataPath({
    // A home directory is often reached through a link; a chosen directory must not be.
    activePath: usesDefault ? await withoutLinks(activePath) : activePath,
    protectedPaths: options.protectedPaths,
    allowMissing: usesDefault,
  });
  if (validated.isErr()) return validated;
  if (validated.value.exists) return ok({ activePath });

  const created = await makeDirectory(activePath, true, 0o700);
  if (created.isOk()) return ok({ activePath });
  return fileSystemFailure('Failed to create the active user data directory.', created.value);
}
