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
import type { GetAccountCoreSdk } from './accounts.ts';
import { type CoreSDK, CoreSDKProvider } from './coreSDK.tsx';

/** The providers that the host installs below each account's SDK: configuration, features, `useApp`. */
export const AccountScopeContext = createContext<ComponentType<{ children: ReactNode }>>(Fragment);

type WithAccountContextProps = {
  accountId: string;
  getAccountCoreSdk: GetAccountCoreSdk;
  renderLoading: () => ReactNode;
  renderError: (error: BasicError) => ReactNode;
  children: ReactNode;
};

/** Shows its children for another account than the one around them. */
export function WithAccountContext({
  accountId,
  getAccountCoreSdk,
  renderLoading,
  renderError,
  children,
}: WithAccountContextProps) {
  const AccountScope = useContext(AccountScopeContext);
  const [response, setResponse] = useState<{ accountId: string; result: EitherResult<CoreSDK> }>();

  useEffect(() => {
    let isCurrent = true;
    void getAccountCoreSdk(accountId).then((result) => {
      if (isCurrent) setResponse({ accountId, result });
    });
    return () => {
      isCurrent = false;
    };
  }, [accountId, getAccountCoreSdk]);

  // Never one account's data under the name of another.
  if (response?.accountId !== accountId) return renderLoading();
  const { result } = response;
  if (result.isErr()) return renderError(result.value);
  return (
    <CoreSDKProvider key={accountId} coreSDK={result.value}>
      <AccountScope>{children}</AccountScope>
    </CoreSDKProvider>
  );
}
