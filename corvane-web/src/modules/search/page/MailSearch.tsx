import { textEllipsisCss } from 'corvane-component';
import { MailListFilterMode, MailNavType } from 'corvane-interface';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { styled } from 'styled-components';
import { TextStyleButton } from '#web/components/index.ts';
import { useCoreSDK, useIsOffline, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { operationReporter } from '#web/service/tracking/index.ts';
import {
  getMailListQueryParamsByFilterMode,
  ListNotice,
  MailListPane,
  shouldModeEnable,
  useListData,
  useListPreferences,
  useNavTitle,
} from '../mailViews.ts';
import { toResultQuery } from '../tab/searchTabState.ts';
import { ResultPlaceholder } from './ResultPlaceholder.tsx';
import { SearchLayout, type SearchViewProps, useHighlightKeywords } from './SearchLayout.tsx';
import { useSearchOperationMonitor } from './useSearchOperationMonitor.ts';

const FolderMark = styled.span`
  ${textEllipsisCss}
  max-width: 144px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
`;

function FolderName({ id }: { id: string }) {
  const { navTitle } = useNavTitle({ navType: MailNavType.Folder, navId: id });
  return <FolderMark title={navTitle}>[{navTitle}]</FolderMark>;
}

const renderListItemFolderNode = (folderId: string) => folderId && <FolderName id={folderId} />;

export function MailSearch(props: SearchViewProps) {
  const { search, onChange, onLocate } = props;
  const { mailListQueryParams } = search;
  const { t } = useTranslation();
  const query = useMemo(() => toResultQuery(mailListQueryParams), [mailListQueryParams]);
  const filterMode = shouldModeEnable(search.filterMode, query)
    ? search.filterMode
    : MailListFilterMode.ALL;
  const filteredQuery = useMemo(
    () => getMailListQueryParamsByFilterMode(filterMode, query),
    [filterMode, query],
  );
  const data = useListData({
    query: filteredQuery,
    sortValue: undefined,
    enableSessionModeForCurrentQuery: false,
    pageSize: useListPreferences().pageSize,
    timeZone: useTimeZone(),
  });

  const { error, isFirstLoad, isLoading, isFromLocalIndex, searchResultFilter } = data.regular;
  const isPending = isFirstLoad || isLoading;
  const { retry } = useSearchOperationMonitor({
    scopeKeyPrefix: 'mail-search',
    requestIdentity: [useCoreSDK().accountId, filteredQuery],
    isPending,
    error,
    isCurrentSnapshot: true,
    itemCount: data.items.length,
    reporter: operationReporter,
    reload: data.reload,
  });

  const isOffline = useIsOffline();
  const replaceEarlierResults = useEffectEvent(() => {
    if (isFromLocalIndex && !isOffline) data.reload();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: results on screen stay until the user asks.
  useEffect(() => replaceEarlierResults(), [filteredQuery]);

  const results = {
    highlightKeywords: useHighlightKeywords(mailListQueryParams),
    isOffline: isOffline || isFromLocalIndex,
    renderListItemFolderNode,
    placeholderNode: (
      <ResultPlaceholder
        query={mailListQueryParams}
        error={error}
        retry={retry}
        isLoading={isPending}
      />
    ),
    noticeNode: isFromLocalIndex && (
      <ListNotice role="status">
        {t(isOffline ? 'search.offline.results' : 'search.local.results')}
        {!isOffline && (
          <TextStyleButton onClick={data.reload}>{t('search.local.again')}</TextStyleButton>
        )}
      </ListNotice>
    ),
  };

  return (
    <SearchLayout {...props} filterData={searchResultFilter} isPending={isPending}>
      <MailListPane
        data={data}
        query={query}
        filteredQuery={filteredQuery}
        filterMode={filterMode}
        title={t('search.results')}
        search={results}
        activeItemId={search.locateMailId}
        onFilterModeChange={(mode) => onChange({ filterMode: mode })}
        onOpenItem={({ id }) => onLocate(id)}
        onCloseItem={() => onLocate()}
        onMoveOn={(leftId, next) => onLocate(next?.id, leftId)}
      />
    </SearchLayout>
  );
}
