import { ok } from 'corvane-err-utils';
import type { AccountManagerOperations } from '../service/accountInstance/index.ts';
import type { ConnectionStatusManager } from '../service/networkStatus/index.ts';
import { PRIMARY_ACCOUNT_EMAIL_KEY } from '../service/storage/index.ts';
import type { AddAccountWindow } from './addAccountWindow.ts';
import type { AuthContext } from './authContext.ts';
import type { ClassicLogout } from './classicLogout.ts';
import { listAccountInfos } from './listAccountInfos.ts';
import type { OfflineAccounts } from './offlineAccounts.ts';
import { removeAccount } from './removeAccount.ts';

/** What pages can do with the accounts of this installation. */
export function createAccountManagerOperations({
  context,
  showMultiAccountUi,
  addAccountWindow,
  logoutClassicAccount,
  retryAccount,
  connections,
}: {
  context: AuthContext;
  showMultiAccountUi: boolean;
  addAccountWindow: AddAccountWindow;
  logoutClassicAccount: ClassicLogout['logoutClassicAccount'];
  retryAccount: OfflineAccounts['retryAccount'];
  connections: Pick<ConnectionStatusManager, 'retryAccountConnection'>;
}): AccountManagerOperations {
  const { accounts, stores, announceAccountList } = context;
  const { systemStorage } = stores;

  return {
    getAccountList: () => listAccountInfos(context),
    async addAccount() {
      await addAccountWindow.open('addAccount');
      return ok();
    },
    async reverifyAccount(email) {
      if (!showMultiAccountUi) return logoutClassicAccount(email, 'reauth');
      await addAccountWindow.open('reverify', email);
      return ok();
    },
    retryAccount,
    async retryAccountConnection(accountId) {
      await connections.retryAccountConnection(accountId);
      const instance = await accounts.getInstance(accountId);
      if (instance?.isOk()) instance.value.triggerStartupConfigRecovery();
      return ok();
    },
    setPrimaryAccount(email) {
      const stored = systemStorage.setSystemConfig(PRIMARY_ACCOUNT_EMAIL_KEY, email);
      if (stored.isOk()) announceAccountList();
      return stored;
    },
    getPrimaryAccount: () => systemStorage.getSystemConfig(PRIMARY_ACCOUNT_EMAIL_KEY),
    removeAccount: (email) => removeAccount(context, email),
    logoutAccount: (email) =>
      showMultiAccountUi ? removeAccount(context, email) : logoutClassicAccount(email, 'logout'),
  };
}
