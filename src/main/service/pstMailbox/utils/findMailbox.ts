import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { ACCOUNT_TYPE, type Account, type AccountRepository } from '../../storage/index.ts';
import { isMailboxDirectoryName } from './mailboxDirectory.ts';

/** Accounts of the service go by their email address, imported mailboxes by their row id. */
export function isPstAccountId(accountId: string): boolean {
  return /^[1-9]\d*$/.test(accountId);
}

/** Finds an imported mailbox. Any other row counts as missing, so its data is never touched. */
export async function findMailbox(
  accountRepository: Pick<AccountRepository, 'findOneById'>,
  accountId: string,
  notFoundReason = `Account with id ${accountId} not found`,
): Promise<EitherResult<Account>> {
  const found = isPstAccountId(accountId)
    ? await accountRepository.findOneById(Number(accountId))
    : ok(undefined);
  if (found.isErr()) return found;
  const account = found.value;
  return account?.type === ACCOUNT_TYPE.PST && isMailboxDirectoryName(account.relativeDataPath)
    ? ok(account)
    : err({ code: GlobalErrCode.ACCOUNT_NOT_FOUND, reason: notFoundReason });
}
