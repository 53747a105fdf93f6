import { useMemo } from 'react';
import { useAccountManagement, useShowError } from '#web/hooks/index.ts';
import type { NetworkIndicatorState } from '#web/modules/shell/index.ts';
import { callBridge } from '../../callBridge.ts';
import { norvo } from '../../norvo.ts';
import { useNetworkConnectStatus } from './useNetworkConnectStatus.ts';

export function useNetworkIndicatorState(): NetworkIndicatorState {
  const isServiceUnreachable = useNetworkConnectStatus() === 'abnormal';
  const { accounts, accountActions } = useAccountManagement();
  const showError = useShowError();

  return useMemo(() => {
    const offlineAccounts = accounts.filter(({ status }) => status === 'offline');
    if (offlineAccounts.length === 0) {
      if (!isServiceUnreachable) return { type: 'connected' };
      if (!navigator.onLine) return { type: 'disconnected' };
    }
    return {
      type: 'unreachable',
      accounts: isServiceUnreachable
        ? accounts.filter(({ status }) => status !== 'reauth_required')
        : offlineAccounts,
      async onRetryAccount(accountId) {
        if (offlineAccounts.some((account) => account.accountId === accountId)) {
          return accountActions.onRetryAccount(accountId);
        }
        const retried = await callBridge(norvo.accountManager.retryAccountConnection(accountId));
        if (retried.isErr()) showError(retried.value, 'misctext.operate.fail');
      },
    };
  }, [isServiceUnreachable, accounts, accountActions, showError]);
}
