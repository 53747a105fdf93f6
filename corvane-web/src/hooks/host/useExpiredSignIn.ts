import { useStableCallback } from '../useStableCallback.ts';
import { useAccountManagement } from './accountManagement.ts';
import { useCoreSDK } from './coreSDK.tsx';

/** Whether the account has to sign in again before it can save or send. */
export function useExpiredSignIn() {
  const { accountId } = useCoreSDK();
  const { accounts, accountActions } = useAccountManagement();
  const isExpired = accounts.some(
    (account) => account.accountId === accountId && account.status === 'reauth_required',
  );
  return {
    isExpired,
    /** For what began before the sign-in expired. */
    hasExpired: useStableCallback(() => isExpired),
    signIn: () => accountActions.onReverifyAccount(accountId),
  };
}
