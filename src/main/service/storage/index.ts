export * from './accountList/account.ts';
export type { AccountDataCleanup } from './accountList/accountDataCleanup.ts';
export * from './accountList/accountDirectory.ts';
export type {
  AccountListStorage,
  RetainedAccount,
  SaveAccountOptions,
} from './accountList/accountListStorage.ts';
export type { AccountRepository } from './accountList/accountRepository.ts';
export * from './accountList/removeLocalMailData.ts';
export { resolveRegisteredAccountRoot } from './accountList/resolveRegisteredAccountRoot.ts';
export * from './bootstrapSnapshot/runtimeBootstrapSnapshot.ts';
export * from './bootstrapSnapshot/runtimeBootstrapSnapshotStore.ts';
export type { Database } from './database/createDatabaseInstance.ts';
export * from './openAccountMailStorages.ts';
export * from './openLocalStores.ts';
export * from './savedLogin.ts';
export { isSecretLocked, type SecretProtection } from './secrets/secretProtection.ts';
export * from './systemStorage.ts';
export * from './userStorage.ts';
