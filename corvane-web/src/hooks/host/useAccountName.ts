import { useObservable } from 'corvane-component';
import { useAccounts } from './accounts.ts';
import { useCoreSDK } from './coreSDK.tsx';

/** The email address of an account, or the one that is shown here, where there are others to take it for. */
export function useAccountName(id?: string): string | undefined {
  const shownId = useCoreSDK().accountId;
  const accountId = id ?? shownId;
  const accounts = useObservable(useAccounts().accountList);
  if (!accounts?.isOk() || accounts.value.length < 2) return undefined;
  return accounts.value.find((account) => account.accountId === accountId)?.email ?? accountId;
}
