import { type EitherResult, type SerializedResult, serializeResult } from 'corvane-err-utils';
import { BridgeFragment, type CallEvent } from 'desktop-bridge';
import type { AccountManagerContract } from '../../../../common/bridge/accountManager.ts';

type Methods = AccountManagerContract['methods'];

/** What the application does when a page asks something of the accounts. */
export type AccountManagerOperations = {
  readonly [Name in keyof Methods]: Methods[Name] extends (
    ...args: infer Arguments
  ) => SerializedResult<infer Value>
    ? (...args: Arguments) => EitherResult<Value> | Promise<EitherResult<Value>>
    : never;
};

/** Lets pages list, add, repair and remove accounts. */
export function createAccountManagerFragment(
  operations: AccountManagerOperations,
): BridgeFragment<AccountManagerContract> {
  return new BridgeFragment('accountManager', {
    getAccountList: answering(operations.getAccountList),
    addAccount: answering(operations.addAccount),
    reverifyAccount: answering(operations.reverifyAccount),
    retryAccount: answering(operations.retryAccount),
    retryAccountConnection: answering(operations.retryAccountConnection),
    setPrimaryAccount: answering(operations.setPrimaryAccount),
    getPrimaryAccount: answering(operations.getPrimaryAccount),
    removeAccount: answering(operations.removeAccount),
    logoutAccount: answering(operations.logoutAccount),
  });
}

function answering<Arguments extends unknown[], T>(
  operation: (...args: Arguments) => EitherResult<T> | Promise<EitherResult<T>>,
) {
  return async (_event: CallEvent, ...args: Arguments) => serializeResult(await operation(...args));
}
