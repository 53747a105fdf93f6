import type { EitherResult } from 'corvane-err-utils';
import type { AuthContext } from './authContext.ts';

/** Removes an account from this installation with all that it keeps here. */
export async function removeAccount(
  { accounts, stores, marks, announceAccountList }: AuthContext,
  email: string,
): Promise<EitherResult<undefined>> {
  const released = await accounts.release(email);
  if (released.isErr()) return released;
  marks.clear(email);
  announceAccountList();
  void stores.accountDataCleanup.run();
  return released;
}
