/*
 * Gives the other builders one way to reach an account: the current account's SDK is used
 * directly, and another one is looked up first. A failed lookup shows an error and the action
 * doesn't run.
 */
import type { ParseKeys } from 'i18next';
import { useCallback } from 'react';
import { type CoreSDK, useAccounts, useCoreSDK, useShowError } from '#web/hooks/index.ts';

export type RunWithAccountSdk = (
  accountId: string,
  action: (sdk: CoreSDK) => unknown,
) => Promise<void>;

/** Runs an action with an account's SDK, or shows why that account isn't available. */
export function useRunWithAccountSdk(fallbackKey: ParseKeys): RunWithAccountSdk {
  const currentSdk = useCoreSDK();
  const { getAccountCoreSdk } = useAccounts();
  const showError = useShowError();

  return useCallback(
    async (accountId, action) => {
      // Skips the lookup for the current account. `void` drops the action's result, but an error
      // that it throws still rejects the promise.
      if (accountId === currentSdk.accountId) return void (await action(currentSdk));
      const sdk = await getAccountCoreSdk(accountId);
      if (sdk.isErr()) showError(sdk.value, fallbackKey);
      else await action(sdk.value);
    },
    [currentSdk, getAccountCoreSdk, showError, fallbackKey],
  );
}
