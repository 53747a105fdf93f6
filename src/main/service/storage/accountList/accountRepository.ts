import { type EitherResult, ok } from 'corvane-err-utils';
import type { DataSource } from 'typeorm';
import { accountKey } from '../accountKey.ts';
import { wrapRepoOp } from '../database/wrapRepoOp.ts';
import { ACCOUNT_TYPE, type Account, type PendingAccountCleanup } from './account.ts';
import { accountDirectoryOf } from './accountDirectory.ts';
import { accountSchema, pendingAccountCleanupSchema } from './accountEntities.ts';

type Outcome<T> = Promise<EitherResult<T>>;

type NewAccount = Pick<Account, 'name' | 'connectionConfig' | 'relativeDataPath'> &
  Partial<Pick<Account, 'email' | 'type' | 'status' | 'retainedOnly'>>;

/** The mailboxes that the application knows. */
export interface AccountRepository {
  findOneById(id: number): Outcome<Account | undefined>;
  /** Finds an account of the service by its address, however it is spelt. */
  findByEmail(email: string): Outcome<Account | undefined>;
  /** All accounts of a type, in the order in which they were added. */
  findByType(filter: { type: ACCOUNT_TYPE }): Outcome<Account[]>;
  /** Adds a mailbox and returns its id. */
  add(account: NewAccount): Outcome<number>;
  update(id: number, changes: Partial<NewAccount>): Outcome<undefined>;
  updateStatus(id: number, status: string): Outcome<undefined>;
  updateDisplayName(id: number, name: string): Outcome<undefined>;
  /** Keeps an account only as one that the user has logged out of. */
  retainCorvaneAccount(email: string): Outcome<undefined>;
  delete(id: number): Outcome<undefined>;
  /** Whether some account still uses a directory. */
  hasAccountReferencingDirectory(relativeDataPath: string): Outcome<boolean>;
  findPendingCleanups(): Outcome<PendingAccountCleanup[]>;
  addPendingCleanup(cleanup: Omit<PendingAccountCleanup, 'cleanupId'>): Outcome<undefined>;
  deletePendingCleanup(cleanupId: number): Outcome<undefined>;
}

/**
 * Every operation that writes is one statement: there is one connection for all, so a transaction
 * of several steps would take the statements of others with it.
 */
export function createAccountRepository(dataSource: DataSource): AccountRepository {
  const accounts = dataSource.getRepository(accountSchema);
  const cleanups = dataSource.getRepository(pendingAccountCleanupSchema);

  const update: AccountRepository['update'] = (id, changes) =>
    wrapRepoOp(async () => {
      await accounts.update({ id }, changes);
      return undefined;
    }, 'update account failed');

  const findByEmail: AccountRepository['findByEmail'] = (email) =>
    wrapRepoOp(async () => {
      const all = await accounts.findBy({ type: ACCOUNT_TYPE.CORVANE });
      return all.find((account) => accountKey(account.email) === accountKey(email));
    }, 'find account by email failed');

  return {
    findOneById: (id) =>
      wrapRepoOp(
        async () => (await accounts.findOneBy({ id })) ?? undefined,
        'find account by id failed',
      ),
    findByEmail,
    findByType: ({ type }) =>
      wrapRepoOp(
        () => accounts.find({ where: { type }, order: { id: 'ASC' } }),
        'find accounts by type failed',
      ),
    add: (account) =>
      wrapRepoOp(async () => {
        const { identifiers } = await accounts.insert(account);
        return Number(identifiers[0]?.id);
      }, 'add account failed'),
    update,
    updateStatus: (id, status) => update(id, { status }),
    updateDisplayName: (id, name) => update(id, { name }),
    async retainCorvaneAccount(email) {
      const found = await findByEmail(email);
      if (found.isErr()) return found;
      return found.value ? update(found.value.id, { retainedOnly: true }) : ok();
    },
    delete: (id) =>
      wrapRepoOp(async () => {
        await accounts.delete({ id });
        return undefined;
      }, 'delete account failed'),
    hasAccountReferencingDirectory: (relativeDataPath) =>
      wrapRepoOp(async () => {
        const directories = (await accounts.find()).map(accountDirectoryOf);
        const wanted = relativeDataPath.toLowerCase();
        return wanted !== '' && directories.some((path) => path.toLowerCase() === wanted);
      }, 'find accounts of a directory failed'),
    findPendingCleanups: () => wrapRepoOp(() => cleanups.find(), 'find account cleanups failed'),
    addPendingCleanup: (cleanup) =>
      wrapRepoOp(async () => {
        await cleanups.insert(cleanup);
        return undefined;
      }, 'add account cleanup failed'),
    deletePendingCleanup: (cleanupId) =>
      wrapRepoOp(async () => {
        await cleanups.delete({ cleanupId });
        return undefined;
      }, 'delete account cleanup failed'),
  };
}
