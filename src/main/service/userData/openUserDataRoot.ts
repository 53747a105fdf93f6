import type { EitherResult } from 'corvane-err-utils';
import { fixUserDataRoot } from './fixUserDataRoot.ts';
import { restoreWriteAccess } from './restoreWriteAccess.ts';
import type { UserDataLocationStore } from './userDataLocation.ts';

/** Fixes the user-data root for the life of the process, with the user's help where it fails. */
export async function openUserDataRoot(
  location: UserDataLocationStore,
): Promise<EitherResult<string>> {
  const root = await fixUserDataRoot(location);
  if (root.isOk()) {
    await restoreWriteAccess(root.value);
    return root;
  }
  // Hardly a start needs it, and all would load it.
  const { promptForUserDataRoot } = await import('./promptForUserDataRoot.ts');
  return promptForUserDataRoot(location, root.value);
}
