import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { AccountInstance } from './accountInstance.ts';
import type { AccountInstancesController } from './accountInstancesController.ts';

/**
 * Returns the instance of an account as soon as it has started, or the reason why there is none.
 */
export async function getAccountInstance(
  accounts: Pick<AccountInstancesController, 'getInstance'>,
  accountId: string,
): Promise<EitherResult<AccountInstance>> {
  const entry = accounts.getInstance(accountId);
  if (entry) return entry;
  return err({
    code: GlobalErrCode.DESKTOP_ACCOUNT_INSTANCE_NOT_REGISTERED,
    reason: `Account instance not registered: ${accountId}`,
  });
}
