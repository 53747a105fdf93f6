import type { EitherResult } from 'corvane-err-utils';
import { getLogger } from '../monitor/logger.ts';
import type { AuthContext } from './authContext.ts';
import { readSignInCookies } from './signInCookies.ts';

const logger = getLogger('main.auth');

/** Removes an account from this installation with all that it keeps here. */
export async function removeAccount(
  context: AuthContext,
  email: string,
): Promise<EitherResult<undefined>> {
  const { accounts, client, stores, marks, announceAccountList } = context;
  const signInCookies = await readSignInCookies(context, email);
  const released = await accounts.release(email);
  if (released.isErr()) return released;
  marks.clear(email);
  announceAccountList();
  void stores.accountDataCleanup.run();
  await client.cookies
    .removeOfPages(signInCookies)
    .catch((error) => logger.error('removing the cookies of an account failed', error));
  return released;
}
