import type { EitherResult } from 'corvane-err-utils';
import { DataSource } from 'typeorm';
import { createOwnerOnlyFile, persistentJournal } from '../database/databaseFiles.ts';
import { NorvoDatabaseLogger } from '../database/norvoDatabaseLogger.ts';
import { wrapRepoOp } from '../database/wrapRepoOp.ts';
import { accountSchema, pendingAccountCleanupSchema } from './accountEntities.ts';
import { type AccountRepository, createAccountRepository } from './accountRepository.ts';

/** The open account list. */
export interface AccountDatabase {
  accountRepository: AccountRepository;
  close(): Promise<EitherResult<void>>;
}

/** Opens account.db, creates or aligns its tables, and makes sure that it can be read. */
export function openAccountDatabase(path: string): Promise<EitherResult<AccountDatabase>> {
  return wrapRepoOp(async () => {
    createOwnerOnlyFile(path);
    const dataSource = new DataSource({
      type: 'better-sqlite3',
      database: path,
      entities: [accountSchema, pendingAccountCleanupSchema],
      synchronize: true,
      logging: true,
      logger: new NorvoDatabaseLogger(),
    });
    const close = () => dataSource.destroy();
    try {
      await dataSource.initialize();
      await dataSource.query(persistentJournal);
      const [checked] = await dataSource.query<{ quick_check: string }[]>('PRAGMA quick_check(1)');
      if (checked?.quick_check !== 'ok') throw new Error(checked?.quick_check);
    } catch (exception) {
      if (dataSource.isInitialized) await close();
      throw exception;
    }
    return {
      accountRepository: createAccountRepository(dataSource),
      close: () => wrapRepoOp(close, 'close account list failed'),
    };
  }, 'open account list failed');
}
