/*
 * Finds the login to resume at a start, and forgets which one that was when its account goes. The
 * system storage holds the address of the last login, the account list turns it into a directory,
 * and the user storage in there yields the refresh token. Loading follows this chain for the last
 * address and, if allowed, for the listed accounts; clearing deletes the address and doesn't touch
 * the token.
 */
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isSameEmail } from 'corvane-spec';
import { getLogger } from '../../monitor/logger.ts';
import { ACCOUNT_TYPE } from './accountList/account.ts';
import { accountDirectoryOf } from './accountList/accountDirectory.ts';
import type { AccountRepository } from './accountList/accountRepository.ts';
import { SystemConfigKey, type SystemStorage } from './systemStorage.ts';
import { AppConfigKey, type UserStorage } from './userStorage.ts';

const logger = getLogger('autoLogin');

/** What the next start needs to sign a user in again without asking. */
export interface SavedLogin {
  email: string;
  refreshToken: string;
  autoDiscoverUrl?: string;
}

interface Stores {
  systemStorage: SystemStorage;
  accountRepository: AccountRepository;
  openUserStorage(accountDirectory: string): Promise<EitherResult<UserStorage>>;
}

/**
 * Reads the saved login of the account that signed in last; where that is gone, and several
 * accounts may be signed in, that of another one.
 */
export async function loadSavedLoginData(
  stores: Stores,
  { orAnother }: { orAnother: boolean },
): Promise<EitherResult<SavedLogin>> {
  const latest = await loadLatestLogin(stores);
  if (latest.isOk() || !orAnother) return latest;
  const all = await stores.accountRepository.findByType({ type: ACCOUNT_TYPE.CORVANE });
  // A failed query counts as an empty list, and an account whose login can't be read is passed
  // over, so that one bad store doesn't hide the login of the next account.
  for (const { email } of all.isOk() ? all.value : []) {
    const login = await readSavedAccountLogin(email, stores);
    if (login.isOk() && login.value) return ok(login.value);
  }
  // The error of the last login is returned, not that of an account tried in its place.
  return latest;
}

async function loadLatestLogin(stores: Stores): Promise<EitherResult<SavedLogin>> {
  const email = stores.systemStorage.getSystemConfig(SystemConfigKey.LastestLoginUser);
  if (email.isErr() || !email.value) {
    return err({
      code: GlobalErrCode.AUTH_GET_LASTEST_LOGIN_USER_ERROR,
      reason: 'Get latest login user failed.',
      ...causeOf(email),
    });
  }
  const login = await readSavedAccountLogin(email.value, stores);
  if (login.isOk() && login.value) return ok(login.value);
  // Covers a failed read and a missing token alike; a cause is attached just for the failed read.
  return err({
    code: GlobalErrCode.AUTH_GET_REFRESH_TOKEN_FROM_LOCAL_ERROR,
    reason: 'Read saved login credentials failed or refresh token was empty.',
    ...causeOf(login),
  });
}

/** Reads an account's saved login; nothing when no refresh token is stored. */
async function readSavedAccountLogin(
  email: string,
  { accountRepository, openUserStorage }: Stores,
): Promise<EitherResult<SavedLogin | undefined>> {
  const account = await accountRepository.findByEmail(email);
  if (account.isErr()) return account;
  // A retained account is still listed but has no login to resume, so its directory isn't even
  // opened.
  if (!account.value || account.value.retainedOnly) return ok(undefined);
  const opened = await openUserStorage(accountDirectoryOf(account.value));
  if (opened.isErr()) return opened;
  const storage = opened.value;
  try {
    const refreshToken = await storage.getAppConfig(AppConfigKey.RefreshToken);
    if (refreshToken.isErr()) return refreshToken;
    if (!refreshToken.value) return ok(undefined);
    const autoDiscoverUrl = await storage.getAutoDiscoverUrl();
    // The URL is optional: if reading it fails, the key is left out and the login still counts.
    return ok({
      email,
      refreshToken: refreshToken.value,
      ...(autoDiscoverUrl.isOk() && { autoDiscoverUrl: autoDiscoverUrl.value }),
    });
  } finally {
    // Runs on each return above, errors included. A failed close is logged and doesn't replace the
    // result.
    const closed = await storage.close();
    if (closed.isErr()) logger.error('Failed to close saved login storage', closed.value.code);
  }
}

/** Forgets the saved login when it belongs to a removed account, or to none that is left. */
export async function clearSavedLoginOnAccountRemoval({
  email,
  systemStorage,
  accountRepository,
}: {
  email: string;
  systemStorage: SystemStorage;
  accountRepository: AccountRepository;
}): Promise<EitherResult<undefined>> {
  const saved = systemStorage.getSystemConfig(SystemConfigKey.LastestLoginUser);
  if (saved.isErr()) return saved;
  if (!saved.value) return ok();
  // If jonas is removed while clara is saved, clara's entry stays as long as her account is live.
  // If she is retained or no longer listed, the code falls through to the deletion.
  if (!isSameEmail(saved.value, email)) {
    const account = await accountRepository.findByEmail(saved.value);
    if (account.isErr()) return account;
    if (account.value && !account.value.retainedOnly) return ok();
  }
  // Names the value read above, as the storage deletes on a match only: a login recorded during
  // the wait for the account list is kept.
  return systemStorage.deleteSystemConfig(SystemConfigKey.LastestLoginUser, saved.value);
}

function causeOf(result: EitherResult<unknown>): { cause?: BasicError } {
  return result.isErr() ? { cause: result.value } : {};
}
