import { useAccounts, useCoreSDK, WithAccountContext } from '#web/hooks/index.ts';
import { GlobalSearch } from '#web/modules/search/index.ts';

const renderDefault = () => <GlobalSearch />;

/** The search box. It searches the given account, or without one the window's default account. */
export function SearchArea({ accountId }: { accountId?: string }) {
  const { getAccountCoreSdk } = useAccounts();
  const defaultAccountId = useCoreSDK().accountId;
  if (!accountId || accountId === defaultAccountId) return <GlobalSearch />;
  return (
    <WithAccountContext
      accountId={accountId}
      getAccountCoreSdk={getAccountCoreSdk}
      renderLoading={renderDefault}
      renderError={renderDefault}
    >
      <GlobalSearch />
    </WithAccountContext>
  );
}
