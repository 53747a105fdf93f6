import { useObservable } from 'corvane-component';
import { useAccountManagement } from './accountManagement.ts';
import { useCoreSDK } from './coreSDK.tsx';

/** Whether the current account can't reach its service. */
export function useIsOffline(): boolean {
  const { accountId, isSyncFailed } = useCoreSDK();
  const account = useAccountManagement().accounts.find((one) => one.accountId === accountId);
  return useObservable(isSyncFailed) || account?.status === 'offline';
}
