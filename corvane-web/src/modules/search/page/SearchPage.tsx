import { useCallback, useMemo } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import { AccountFailure } from '#web/modules/accounts/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import { RouteAccount } from '../mailViews.ts';
import {
  decodeMailSearchTabState,
  encodeMailSearchTabState,
  type SearchParams,
  type SearchTabParams,
  type SearchTabState,
} from '../tab/searchTabState.ts';
import { AttachmentSearch } from './AttachmentSearch.tsx';
import { MailSearch } from './MailSearch.tsx';

/** The search tab. Its route is the only source of what is searched and which mail is open. */
export function SearchPage({
  tabState,
  pushState,
  replaceState,
}: TabViewProps<object, SearchTabState>) {
  const { t } = useTranslation();
  const decoded = decodeMailSearchTabState(tabState);
  // Opening a mail changes the route, and must not look like a new search.
  const queryText = JSON.stringify(decoded.mailListQueryParams);
  const mailListQueryParams = useMemo((): SearchParams => JSON.parse(queryText), [queryText]);
  const search = { ...decoded, mailListQueryParams };

  const keyword = mailListQueryParams.keywordParams?.keyword;
  const kind = search.searchType;
  useTabTitle({
    iconType: 'search',
    text: keyword ? t('search.tab.keyword', { keyword }) : t(`search.tab.${kind}`),
  });

  const onChange = (changes: Partial<SearchTabParams>) =>
    pushState(encodeMailSearchTabState({ ...search, ...changes }));
  // Replacing keeps Back for the steps of the search.
  const onLocate = useCallback(
    (locateMailId?: string, insteadOf?: string) =>
      replaceState((state) =>
        insteadOf === undefined || state.locateMailId === insteadOf
          ? { ...state, locateMailId, locateSessionId: undefined }
          : state,
      ),
    [replaceState],
  );

  const Results = kind === 'attachment' ? AttachmentSearch : MailSearch;
  return (
    <RouteAccount
      routeAccountId={search.accountId}
      renderError={(error, retry) => (
        <AccountFailure accountId={search.accountId} error={error} onRetry={retry} />
      )}
    >
      <Results search={search} onChange={onChange} onLocate={onLocate} />
    </RouteAccount>
  );
}
