import { randomUUID } from 'node:crypto';
import { type EitherResult, ok } from 'corvane-err-utils';
import { emailKey, isSameEmail } from 'corvane-spec';
import { makeDirectory, removeDirRecursive } from '../../../utils/fileOperations/index.ts';
import { clearSavedLoginOnAccountRemoval } from '../savedLogin.ts';
import { SystemConfigKey, type SystemStorage } from '../systemStorage.ts';
import { ACCOUNT_TYPE } from './account.ts';
import { accountDirectoryOf, resolveAccountDirectory } from './accountDirectory.ts';
import type { AccountRepository } from './accountRepository.ts';

/** An account that a new login has left as one that is only remembered. */
export interface RetainedAccount {
  email: string;
  relativeDataPath: string;
}

export interface SaveAccountOptions {
  /** Logs the user out of all other accounts, as the interface for a single account does. */
  retainOthers?: boolean;
}

export interface AccountToSave {
  email: string;
  name: string;
  relativeDataPath: string;
  /** The user has just signed in: an account that was only remembered is a full one again. */
  isNewLogin: boolean;
}

/** How the registry of running accounts keeps the account list in step with it. */
export interface AccountListStorage {
  /** Finds the account's directory, or makes one. */
  resolveDataPath(account: {
    email: string;
  }): Promise<EitherResult<{ relativeDataPath: string; newlyAllocated: boolean }>>;
  discardDataPath(relativeDataPath: string): Promise<EitherResult<void>>;
  /** Adds or updates an account and returns those that it leaves retained only. */
  save(account: AccountToSave & SaveAccountOptions): Promise<EitherResult<RetainedAccount[]>>;
  /** Removes an account; its directory is deleted by the next clean-up. */
  remove(email: string): Promise<EitherResult<undefined>>;
  recordSuccessfulLogin(email: string): Promise<EitherResult<undefined>>;
}

export function createAccountListStorage({
  userRootPath,
  accountRepository,
  systemStorage,
}: {
  userRootPath: string;
  accountRepository: AccountRepository;
  systemStorage: SystemStorage;
}): AccountListStorage {
  const recordSuccessfulLogin: AccountListStorage['recordSuccessfulLogin'] = async (email) =>
    systemStorage.setSystemConfig(SystemConfigKey.LastestLoginUser, emailKey(email));

  async function retainOthers(email: string): Promise<EitherResult<RetainedAccount[]>> {
    // First, so that a crash at any moment leaves an account that the next start can resume.
    const recorded = await recordSuccessfulLogin(email);
    if (recorded.isErr()) return recorded;
    const all = await accountRepository.findByType({ type: ACCOUNT_TYPE.CORVANE });
    if (all.isErr()) return all;
    const others = all.value.filter(
      (account) => !account.retainedOnly && !isSameEmail(account.email, email),
    );
    for (const { id } of others) {
      const retained = await accountRepository.update(id, { retainedOnly: true });
      if (retained.isErr()) return retained;
    }
    return ok(others.map(({ email, relativeDataPath }) => ({ email, relativeDataPath })));
  }

  return {
    async resolveDataPath({ email }) {
      const known = await accountRepository.findByEmail(email);
      if (known.isErr()) return known;
      if (known.value) {
        return ok({ relativeDataPath: accountDirectoryOf(known.value), newlyAllocated: false });
      }
      // A name of its own: what a removed account of the same address left may still be there.
      const relativeDataPath = `accounts/${randomUUID()}`;
      const path = resolveAccountDirectory(userRootPath, relativeDataPath);
      if (path.isErr()) return path;
      const made = await makeDirectory(path.value, true, 0o700);
      return made.applyOnOk(() => ({ relativeDataPath, newlyAllocated: true }));
    },

    async discardDataPath(relativeDataPath) {
      const path = resolveAccountDirectory(userRootPath, relativeDataPath);
      return path.isErr() ? path : removeDirRecursive(path.value);
    },

    async save({ email, name, relativeDataPath, isNewLogin, retainOthers: isOnlyAccount = false }) {
      const known = await accountRepository.findByEmail(email);
      if (known.isErr()) return known;
      const account = { name, relativeDataPath, ...(isNewLogin && { retainedOnly: false }) };
      const saved = known.value
        ? await accountRepository.update(known.value.id, account)
        : await accountRepository.add({
            ...account,
            email: emailKey(email),
            type: ACCOUNT_TYPE.CORVANE,
            connectionConfig: '',
          });
      if (saved.isErr()) return saved;
      return isOnlyAccount ? retainOthers(email) : ok([]);
    },

    async remove(email) {
      const known = await accountRepository.findByEmail(email);
      if (known.isErr()) return known;
      const cleared = await clearSavedLoginOnAccountRemoval({
        email,
        systemStorage,
        accountRepository,
      });
      if (cleared.isErr() || !known.value) return cleared;
      // First the note of what is left to delete: it does no harm while the account exists.
      const noted = await accountRepository.addPendingCleanup({
        accountEmail: known.value.email,
        relativeDataPath: accountDirectoryOf(known.value),
      });
      return noted.isErr() ? noted : accountRepository.delete(known.value.id);
    },

    recordSuccessfulLogin,
  };
}
