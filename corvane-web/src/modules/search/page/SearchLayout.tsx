import { type ReactNode, useCallback, useMemo } from 'react';
import { styled } from 'styled-components';
import { useIsLate } from '#web/hooks/useIsLate.ts';
import { useIsPainted } from '#web/hooks/useIsPainted.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ModuleLayout, useLayoutColumnWidthSetting } from '#web/layout/index.ts';
import { useHasReadingColumn } from '../mailViews.ts';
import type { DecodedSearchTab, SearchParams, SearchTabParams } from '../tab/searchTabState.ts';
import { FilterGroupList } from './FilterGroupList.tsx';
import { type FilterData, toFilterParams, useFilterGroupConfigs } from './filterGroups.ts';
import { MailDetailContainer } from './MailDetailContainer.tsx';
import { QuickSearchForm } from './QuickSearchForm.tsx';

const formWidth = 288;

/** A search that takes longer gets its form before its results. */
const formDelayMs = 400;

const Side = styled.section`
  padding: 12px 16px 16px;
  overflow: hidden auto;
  scrollbar-width: thin;
`;

export interface SearchViewProps {
  search: DecodedSearchTab;
  /** Takes a step that Back undoes. */
  onChange: (changes: Partial<SearchTabParams>) => void;
  /** Opens a mail in the detail pane, or closes the pane. */
  /** With `insteadOf`, only if that mail is still the open one. */
  onLocate: (mailId?: string, insteadOf?: string) => void;
}

export function useHighlightKeywords({ keywordParams }: SearchParams): readonly string[] {
  const keyword = keywordParams?.keyword.trim();
  return useMemo(() => (keyword ? [keyword] : []), [keyword]);
}

/** The form and the filters, the results (`children`), and the open mail. */
export function SearchLayout({
  search,
  onChange,
  onLocate,
  filterData,
  isPending,
  children,
}: SearchViewProps & {
  filterData: FilterData | undefined;
  /** While the results load. */
  isPending: boolean;
  children: ReactNode;
}) {
  const { t } = useTranslation();
  const { searchType, mailListQueryParams: query, locateMailId, locateSessionId } = search;
  const { listWidth, updateListWidth } = useLayoutColumnWidthSetting();
  const hasReadingColumn = useHasReadingColumn();
  const groups = useFilterGroupConfigs(searchType, filterData, query, t);
  const highlightKeywords = useHighlightKeywords(query);
  const close = useCallback(() => onLocate(), [onLocate]);
  const withoutOpenMail = {
    locateMailId: undefined,
    locateSessionId: undefined,
    filterMode: undefined,
  };

  // The form is slow to mount, and must not hold up the first results.
  const isLate = useIsLate(formDelayMs);
  const isFormShown = useIsPainted(!isPending || isLate);

  const navigation = (
    <Side aria-label={t('search.filters')}>
      {isFormShown && (
        <QuickSearchForm
          search={search}
          filterData={filterData}
          onSearch={(mailListQueryParams, accountId) =>
            onChange({ ...withoutOpenMail, mailListQueryParams, accountId })
          }
        />
      )}
      <FilterGroupList
        groups={isFormShown ? groups : []}
        onChoose={(key, value) =>
          onChange({
            ...(searchType === 'attachment' && withoutOpenMail),
            mailListQueryParams: { ...query, ...toFilterParams(key, value) },
          })
        }
      />
    </Side>
  );
  const detail = (hasReadingColumn || locateMailId || locateSessionId) && (
    <MailDetailContainer
      sessionId={locateSessionId}
      mailId={locateMailId}
      highlightKeywords={highlightKeywords}
      onClose={close}
    />
  );
  return (
    <ModuleLayout
      navigation={navigation}
      detail={detail}
      listWidth={listWidth}
      navigationWidth={formWidth}
      list={children}
      detailMode={hasReadingColumn ? 'column' : 'slide'}
      onListWidthChange={updateListWidth}
      onSlidePanelHide={close}
      hasOpenItem={Boolean(locateMailId || locateSessionId)}
    />
  );
}
