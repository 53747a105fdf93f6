/*
 * Deletes local mail through the account controller, which calls back with each address and
 * returns one list of outcomes. The folders are looked up beforehand, since the callback gets
 * nothing but the address. Error results are logged and not passed on to the caller.
 */
import { getLogger } from '../monitor/logger.ts';
import type { AccountInstancesController } from '../service/accountInstance/index.ts';
import {
  ACCOUNT_TYPE,
  accountDirectoryOf,
  type LocalStores,
  removeLocalMailData,
  resolveAccountDirectory,
} from '../service/storage/index.ts';

const logger = getLogger('main.clearCache');

/** Ends all accounts and deletes the mail that each keeps on this machine; their logins stay. */
export async function clearLocalData(
  { accountRepository, userRootPath }: Pick<LocalStores, 'accountRepository' | 'userRootPath'>,
  accounts: Pick<AccountInstancesController, 'clearLocalData'>,
): Promise<void> {
  // Accounts that are only retained aren't filtered out, so their mail goes too.
  const listed = await accountRepository.findByType({ type: ACCOUNT_TYPE.CORVANE });
  if (listed.isErr()) {
    const { code, reason } = listed.value;
    logger.error(`[clearCache] list accounts failed. code: ${code}, reason: ${reason}`);
    return;
  }
  const directories = new Map(
    listed.value.map((account) => [account.email, accountDirectoryOf(account)]),
  );
  const outcomes = await accounts.clearLocalData([...directories.keys()], async (email) => {
    // A path that can't be resolved becomes the outcome of this account, and nothing is removed
    // for it.
    const path = resolveAccountDirectory(userRootPath, directories.get(email) ?? email);
    return path.isErr() ? path : removeLocalMailData(path.value);
  });
  for (const { email, result } of outcomes) {
    if (result.isOk()) continue;
    const { code, reason } = result.value;
    logger.error(
      `[clearCache] clear local data failed: ${email}. code: ${code}, reason: ${reason}`,
    );
  }
}
