/*
 * Ties an AccountRowUnreadCount to the component's life: one counter per accountId, disposed on
 * unmount or change. getAccountCoreSdk must keep its identity between renders, or each render
 * replaces the counter.
 */
import { useEffect, useState } from 'react';
import { useAccounts } from '#web/hooks/index.ts';
import { type AccountRowCount, AccountRowUnreadCount } from './AccountRowUnreadCount.ts';

export function useAccountRowCount(accountId: string): AccountRowCount {
  const { getAccountCoreSdk } = useAccounts();
  const [value, setValue] = useState<AccountRowCount>({ hasNewMail: false });
  useEffect(() => {
    const counter = new AccountRowUnreadCount(
      accountId,
      getAccountCoreSdk,
      async () => localStorage,
    );
    // The counter awaits its storage before it first sets the state, so this subscription is in
    // place in time.
    const unsubscribe = counter.state.subscribe(() => setValue(counter.state.getValue()));
    return () => {
      unsubscribe();
      counter.dispose();
    };
  }, [accountId, getAccountCoreSdk]);
  return value;
}
