/*
 * Tells whether the account list holds several accounts; a list that is absent or failed counts as
 * false.
 */
import { useObservable } from 'corvane-component';
import { useAccounts } from '#web/hooks/index.ts';

export function useHasMultipleAccounts(): boolean {
  const accounts = useObservable(useAccounts().accountList);
  return accounts?.isOk() ? accounts.value.length > 1 : false;
}
