import { useObservable } from 'corvane-component';
import type { BasicError, EitherResult } from 'corvane-err-utils';
import {
  type ComponentType,
  createContext,
  Fragment,
  type ReactNode,
  useContext,
  useEffect,
  useState,
} from 'react';
import { type GetAccountCoreSdk, useAccounts } from './accounts.ts';
import { type CoreSDK, CoreSDKProvider } from './coreSDK.tsx';

/** The providers that the host installs below each account's SDK: configuration, features, `useApp`. */
export const AccountScopeContext = createContext<ComponentType<{ children: ReactNode }>>(Fragment);

type WithAccountContextProps = {
  accountId: string;
  getAccountCoreSdk: GetAccountCoreSdk;
  renderLoading: () => ReactNode;
  renderError: (error: BasicError, retry: () => void) => ReactNode;
  children: ReactNode;
};

function useIsAccountReady(accountId: string): boolean {
  const accounts = useObservable(useAccounts().accountList);
  return !accounts?.isOk() || accounts.value.some((one) => one.accountId === accountId);
}

/** Shows its children for another account than the one around them. */
export function WithAccountContext({
  accountId,
  getAccountCoreSdk,
  renderLoading,
  renderError,
  children,
}: WithAccountContextProps) {
  const AccountScope = useContext(AccountScopeContext);
  const isReady = useIsAccountReady(accountId);
  const [attempt, setAttempt] = useState(0);
  const [response, setResponse] = useState<{
    accountId: string;
    result: EitherResult<CoreSDK>;
    /** Tells each SDK from the one before it. */
    number: number;
  }>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: an account that signs in again gets a new SDK.
  useEffect(() => {
    let isCurrent = true;
    void getAccountCoreSdk(accountId).then((result) => {
      if (!isCurrent) return;
      setResponse((last) =>
        last?.accountId === accountId && last.result.value === result.value
          ? last
          : { accountId, result, number: (last?.number ?? 0) + 1 },
      );
    });
    return () => {
      isCurrent = false;
    };
  }, [accountId, getAccountCoreSdk, isReady, attempt]);

  // Never one account's data under the name of another.
  if (response?.accountId !== accountId) return renderLoading();
  const { result } = response;
  if (result.isErr()) {
    return renderError(result.value, () => {
      setResponse(undefined);
      setAttempt(attempt + 1);
    });
  }
  return (
    <CoreSDKProvider key={response.number} coreSDK={result.value}>
      <AccountScope>{children}</AccountScope>
    </CoreSDKProvider>
  );
}
