import { useObservable } from 'corvane-component';
import { useAccounts } from '#web/hooks/index.ts';

/** Use it in the key of an account's views: an account that comes back has a new SDK. */
export function useIsAccountReady(accountId: string | undefined): boolean {
  const accounts = useObservable(useAccounts().accountList);
  return !accounts?.isOk() || accounts.value.some((one) => one.accountId === accountId);
}
