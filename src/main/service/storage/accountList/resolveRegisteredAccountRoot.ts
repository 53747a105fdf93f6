/*
 * Looks up the account of an address and resolves its directory under userRootPath, or refuses
 * with an error result.
 */
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { LocalStores } from '../openLocalStores.ts';
import { accountDirectoryOf, resolveAccountDirectory } from './accountDirectory.ts';

/** The data directory of an account; one that was logged out is refused. */
export async function resolveRegisteredAccountRoot(
  { accountRepository, userRootPath }: Pick<LocalStores, 'accountRepository' | 'userRootPath'>,
  email: string,
): Promise<EitherResult<string>> {
  const found = await accountRepository.findByEmail(email);
  if (found.isErr()) return found;
  // Only an account that was found and carries the flag is refused. An unknown address passes, and
  // the address itself then serves as the directory name below.
  if (found.value?.retainedOnly) {
    return err({
      code: GlobalErrCode.DESKTOP_ACCOUNT_INSTANCE_NOT_REGISTERED,
      reason: 'Account is not registered for login recovery',
    });
  }
  return resolveAccountDirectory(
    userRootPath,
    found.value ? accountDirectoryOf(found.value) : email,
  );
}
