import { RouteAccount } from '#web/hooks/index.ts';
import { GlobalSearch } from '#web/modules/search/index.ts';

const renderDefault = () => <GlobalSearch />;

/** The search box. It searches the given account, or without one the window's default account. */
export function SearchArea({ accountId }: { accountId?: string }) {
  return (
    <RouteAccount
      routeAccountId={accountId}
      renderLoading={renderDefault}
      renderError={renderDefault}
    >
      <GlobalSearch />
    </RouteAccount>
  );
}
