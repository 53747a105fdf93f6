import { join } from 'node:path';
import { type EitherResult, ok } from 'corvane-err-utils';
import {
  type AccountDataCleanup,
  createAccountDataCleanup,
} from './accountList/accountDataCleanup.ts';
import {
  getAccountDatabasePaths,
  resolveAccountDirectory,
} from './accountList/accountDirectory.ts';
import {
  type AccountListStorage,
  createAccountListStorage,
} from './accountList/accountListStorage.ts';
import type { AccountRepository } from './accountList/accountRepository.ts';
import { openAccountDatabase } from './accountList/openAccountDatabase.ts';
import { renameDatabase } from './database/databaseFiles.ts';
import {
  createSecretProtection,
  type SecretProtection,
  type SecretProtectionOptions,
} from './secrets/secretProtection.ts';
import { openSystemStorage, type SystemStorage } from './systemStorage.ts';
import { createUserStorage, type UserStorage } from './userStorage.ts';

/** Everything that the main process remembers below one user-data root. */
export interface LocalStores {
  userRootPath: string;
  systemStorage: SystemStorage;
  accountRepository: AccountRepository;
  accountList: AccountListStorage;
  accountDataCleanup: AccountDataCleanup;
  /** Opens what an account keeps in its directory, which is named below the user-data root. */
  openUserStorage(accountDirectory: string): Promise<EitherResult<UserStorage>>;
  /** Protects what each account keeps here, and texts that are stored elsewhere. */
  secrets: SecretProtection;
  close(): Promise<void>;
}

const accountDbName = 'account.db';

/** Opens the stores that the application needs before any account runs. */
export async function openLocalStores(
  userRootPath: string,
  options?: Pick<SecretProtectionOptions, 'getSystemKey'>,
): Promise<EitherResult<LocalStores>> {
  const accountDatabase = await openAccountDatabase(join(userRootPath, accountDbName));
  if (accountDatabase.isErr()) return accountDatabase;
  const { accountRepository } = accountDatabase.value;

  const opened = await openSystemStorage(join(userRootPath, 'system.db'));
  if (opened.isErr()) {
    await accountDatabase.value.close();
    return opened;
  }
  const systemStorage = opened.value;
  const secrets = createSecretProtection({
    ...options,
    keyFilePath: join(userRootPath, 'secrets.key'),
  });

  const accountDataCleanup = createAccountDataCleanup({ userRootPath, accountRepository });
  // The last run of the application may have ended before it was through with this.
  void accountDataCleanup.run();

  return ok({
    userRootPath,
    systemStorage,
    accountRepository,
    accountList: createAccountListStorage({ userRootPath, accountRepository, systemStorage }),
    accountDataCleanup,
    async openUserStorage(accountDirectory) {
      const path = resolveAccountDirectory(userRootPath, accountDirectory);
      if (path.isErr()) return path;
      return createUserStorage(getAccountDatabasePaths(path.value).userDbPath, secrets);
    },
    secrets,
    async close() {
      systemStorage.close();
      await accountDatabase.value.close();
    },
  });
}

/** Moves an account list that can't be read out of the way, so that the next start makes a new one. */
export async function backUpAccountDatabase(userRootPath: string): Promise<EitherResult<void>> {
  const path = join(userRootPath, accountDbName);
  const opened = await openAccountDatabase(path);
  // What kept the stores from opening was another file, or has passed: no reason to forget accounts.
  if (opened.isOk()) return opened.value.close();
  return renameDatabase(path, `${accountDbName}.bak.${Date.now()}`);
}
