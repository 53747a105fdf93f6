import type { EitherResult } from 'corvane-err-utils';
import type { UserDataLocationStore } from './userDataLocation.ts';
import { initializeUserRootDataPath, resolveNormalModeUserDataStartup } from './userDataRoot.ts';

/** Finds this installation's user-data root, checks it and fixes it for the life of the process. */
export async function fixUserDataRoot(
  location: UserDataLocationStore,
): Promise<EitherResult<string>> {
  const resolved = await resolveNormalModeUserDataStartup({
    ...location,
    protectedPaths: [location.userDataMigrationSystemDir],
  });
  if (resolved.isErr()) return resolved;
  const { activePath } = resolved.value;
  return initializeUserRootDataPath(activePath).applyOnOk(() => activePath);
}
