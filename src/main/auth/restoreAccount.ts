import type { EitherResult } from 'corvane-err-utils';
import type { TokenInfo } from 'corvane-login-sdk';
import { readWithRetries } from 'corvane-utils';
import { getLogger } from '../monitor/logger.ts';
import { requestErrorToString } from '../monitor/requestErrorToString.ts';
import type {
  AccountInstance,
  AccountInstanceParameters,
} from '../service/accountInstance/index.ts';
import {
  getDesktopOfflineModeGrayStorageKey,
  resolveRegisteredAccountRoot,
} from '../service/storage/index.ts';
import type { AuthContext } from './authContext.ts';
import type { RecoverAccountToken } from './tokenRecovery.ts';

const logger = getLogger('main.auth');

/** What every account is started with, whether its user has just signed in or not. */
export function getAccountParameters(
  { client, getLanguage }: AuthContext,
  recoverAccountToken: RecoverAccountToken,
) {
  return {
    configuredAutoDiscoverUrls: client.autoDiscoverUrls,
    clientId: client.clientId,
    lang: getLanguage(),
    request: { getAcceptLanguage: getLanguage },
    auth: { relogin: recoverAccountToken },
  } satisfies Partial<AccountInstanceParameters>;
}

/** Whether an account may start from what is stored, while its service is out of reach. */
export function canStartOffline({ stores }: Pick<AuthContext, 'stores'>, email: string): boolean {
  const key = getDesktopOfflineModeGrayStorageKey(email);
  const stored = stores.systemStorage.getSystemConfigBoolean(key);
  if (stored.isOk()) return stored.value === true;
  logger.error(
    `[restoreAccounts] read offline startup gray failed. accountId=${email}, error=${requestErrorToString(stored.value)}`,
  );
  return false;
}

/** Starts an account with the login that it has stored. */
export async function restoreSingleAccount(
  context: AuthContext,
  recoverAccountToken: RecoverAccountToken,
  email: string,
  renewal?: Promise<EitherResult<TokenInfo>>,
): Promise<EitherResult<AccountInstance>> {
  const root = await resolveRegisteredAccountRoot(context.stores, email);
  if (root.isErr()) return root;
  const registered = await context.accounts.ensureInstance({
    ...getAccountParameters(context, recoverAccountToken),
    mode: 'resumeLogin',
    email,
    enableDesktopOfflineMode: canStartOffline(context, email),
    renewal,
  });
  return registered.applyOnOk(({ instance }) => {
    void refreshAccountOfflineGray(instance);
    instance.triggerStartupConfigRecovery();
    return instance;
  });
}

/** Queries an account's service whether the account may work offline. */
export async function refreshAccountOfflineGray(instance: AccountInstance): Promise<void> {
  const signal = instance.lifecycleSignal;
  const refreshed = await readWithRetries(instance.refreshOfflineModeGray, { signal });
  if (refreshed.isOk()) return;
  logger.error(
    `[desktopOfflineModeGray] refresh failed. accountId=${instance.accountId}, error=${requestErrorToString(refreshed.value)}`,
  );
}
