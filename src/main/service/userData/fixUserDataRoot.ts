import type { EitherResult } from 'corvane-err-utils';
import { createUserDataLocationStore } from './userDataLocation.ts';
import { initializeUserRootDataPath, resolveNormalModeUserDataStartup } from './userDataRoot.ts';

/** Finds this installation's user-data root, checks it and fixes it for the life of the process. */
export async function fixUserDataRoot(options: {
  defaultUserDataPath: string;
  /** Keeps what says where the root is, and therefore lies outside of it. */
  systemDirectory: string;
}): Promise<EitherResult<string>> {
  const { defaultUserDataPath, systemDirectory } = options;
  const { readConfiguredActivePath } = createUserDataLocationStore(
    systemDirectory,
    defaultUserDataPath,
  );
  const resolved = await resolveNormalModeUserDataStartup({
    readConfiguredActivePath,
    defaultUserDataPath,
    protectedPaths: [systemDirectory],
  });
  if (resolved.isErr()) return resolved;
  const { activePath } = resolved.value;
  return initializeUserRootDataPath(activePath).applyOnOk(() => activePath);
}
