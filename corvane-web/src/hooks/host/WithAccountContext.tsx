import type { BasicError, EitherResult } from 'corvane-err-utils';
import { type ReactNode, useEffect, useState } from 'react';
import type { GetAccountCoreSdk } from './accounts.ts';
import { type CoreSDK, CoreSDKProvider } from './coreSDK.tsx';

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
      {children}
    </CoreSDKProvider>
  );
}
