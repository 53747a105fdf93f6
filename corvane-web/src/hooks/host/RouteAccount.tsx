import type { BasicError } from 'corvane-err-utils';
import { Fragment, type ReactNode } from 'react';
import { useAccounts } from './accounts.ts';
import { useCoreSDK } from './coreSDK.tsx';
import { WithAccountContext } from './WithAccountContext.tsx';

const renderNothing = () => null;

/** Renders its children for the account that the route or a window names, or else for the default account. */
export function RouteAccount({
  routeAccountId,
  renderLoading = renderNothing,
  renderError = renderNothing,
  children,
}: {
  routeAccountId: string | undefined;
  renderLoading?: () => ReactNode;
  renderError?: (error: BasicError, retry: () => void) => ReactNode;
  children: ReactNode;
}) {
  const { getAccountCoreSdk } = useAccounts();
  const { accountId } = useCoreSDK();
  if (!routeAccountId || routeAccountId === accountId) {
    return <Fragment key={accountId}>{children}</Fragment>;
  }
  return (
    <WithAccountContext
      accountId={routeAccountId}
      getAccountCoreSdk={getAccountCoreSdk}
      renderLoading={renderLoading}
      renderError={renderError}
    >
      {children}
    </WithAccountContext>
  );
}
