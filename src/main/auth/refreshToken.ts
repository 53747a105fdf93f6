import { type EitherResult, ok } from 'corvane-err-utils';
import { getLogger } from '../monitor/logger.ts';
import {
  AppConfigKey,
  accountDirectoryOf,
  type LocalStores,
  type SavedLogin,
  type UserStorage,
} from '../service/storage/index.ts';

type Stores = Pick<LocalStores, 'accountRepository' | 'openUserStorage'>;

const logger = getLogger('main.auth');

/** Forgets the login of an account that does not run. */
export function deleteAccountRefreshToken(
  stores: Stores,
  email: string,
): Promise<EitherResult<undefined>> {
  return withUserStorage(stores, email, async (storage) => {
    const deleted = await storage.deleteRefreshToken();
    if (deleted.isErr()) logger.error('[tokenRecovery] delete refresh token failed');
    return deleted;
  });
}

/**
 * Keeps a renewed login at once, as the one before may be worth nothing from now on. Does nothing when
 * the user has logged out meanwhile, or signed in again.
 */
export function replaceAccountRefreshToken(
  stores: Stores,
  { email, refreshToken }: SavedLogin,
  renewed: string,
): Promise<EitherResult<undefined>> {
  return withUserStorage(stores, email, async (storage) => {
    const stored = await storage.getAppConfig(AppConfigKey.RefreshToken);
    if (stored.isOk() && stored.value !== refreshToken) return ok();
    return storage.setAppConfig(AppConfigKey.RefreshToken, renewed);
  });
}

/** Opens the storage of an account, whether that runs or not. */
export async function withUserStorage(
  { accountRepository, openUserStorage }: Stores,
  email: string,
  use: (storage: UserStorage) => Promise<EitherResult<undefined>>,
): Promise<EitherResult<undefined>> {
  const account = await accountRepository.findByEmail(email);
  if (account.isErr()) return account;
  if (!account.value) return ok();
  const opened = await openUserStorage(accountDirectoryOf(account.value));
  if (opened.isErr()) {
    logger.error('[tokenRecovery] open user storage failed');
    return opened;
  }
  const done = await use(opened.value);
  const closed = await opened.value.close();
  if (closed.isErr()) logger.error('[tokenRecovery] close user storage failed');
  return done;
}
