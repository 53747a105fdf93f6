import { useObservable } from 'corvane-component';
import { useAccountManagement, useCoreSDK } from '#web/hooks/index.ts';

/** Whether the current account can't reach its service. */
export function useIsOffline(): boolean {
  const { accountId, isSyncFailed } = useCoreSDK();
  const account = useAccountManagement().accounts.find((one) => one.accountId === accountId);
  return useObservable(isSyncFailed) || account?.status === 'offline';
}
