import type { EitherResult } from 'corvane-err-utils';
import { alignTables } from '../database/alignTables.ts';
import { openConnection } from '../database/createDatabaseInstance.ts';
import { persistentJournal } from '../database/databaseFiles.ts';
import { wrapRepoOp } from '../database/wrapRepoOp.ts';
import { type AccountRepository, createAccountRepository } from './accountRepository.ts';
import { accountTables } from './accountTables.ts';

/** The open account list. */
export interface AccountDatabase {
  accountRepository: AccountRepository;
  close(): Promise<EitherResult<void>>;
}

/** Opens account.db, creates or aligns its tables, and makes sure that it can be read. */
export function openAccountDatabase(path: string): Promise<EitherResult<AccountDatabase>> {
  return wrapRepoOp(() => {
    const connection = openConnection(path);
    try {
      connection.exec(persistentJournal);
      alignTables(connection, accountTables);
      const checked = connection.pragma('quick_check(1)', { simple: true });
      if (checked !== 'ok') throw new Error(String(checked));
    } catch (exception) {
      connection.close();
      throw exception;
    }
    return {
      accountRepository: createAccountRepository(connection),
      close: () => wrapRepoOp(() => void connection.close(), 'close account list failed'),
    };
  }, 'open account list failed');
}
