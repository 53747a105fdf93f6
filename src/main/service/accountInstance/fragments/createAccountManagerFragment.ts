import { type EitherResult, type SerializedResult, serializeResult } from 'corvane-err-utils';
import { BridgeFragment, type CallEvent } from 'desktop-bridge';
import type { AccountManagerContract } from '#common/bridge/accountManager.ts';

type Methods = AccountManagerContract['methods'];

/** The operations behind the account manager fragment. */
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
    getAccountList: responding(operations.getAccountList),
    addAccount: responding(operations.addAccount),
    reverifyAccount: responding(operations.reverifyAccount),
    retryAccount: responding(operations.retryAccount),
    retryAccountConnection: responding(operations.retryAccountConnection),
    setPrimaryAccount: responding(operations.setPrimaryAccount),
    getPrimaryAccount: responding(operations.getPrimaryAccount),
    removeAccount: responding(operations.removeAccount),
    logoutAccount: responding(operations.logoutAccount),
  });
}

function responding<Arguments extends unknown[], T>(
  operation: (...args: Arguments) => EitherResult<T> | Promise<EitherResult<T>>,
) {
  return async (_event: CallEvent, ...args: Arguments) => serializeResult(await operation(...args));
}
