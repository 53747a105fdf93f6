import { useReactiveValue } from 'corvane-component';
import { useEffect, useMemo, useState } from 'react';
import { Virtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';
import { CentringWrapper, ErrorResult } from '#web/components/index.ts';
import { useCoreSDK, useIsOffline } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { operationReporter } from '#web/service/tracking/index.ts';
import { formatCount } from '#web/utils/index.ts';
import { useFoundAttachmentActions } from '../attachments/useFoundAttachmentActions.ts';
import { AttachmentRow, attachmentRowHeight } from './AttachmentRow.tsx';
import { ResultPlaceholder } from './ResultPlaceholder.tsx';
import { SearchLayout, type SearchViewProps, useHighlightKeywords } from './SearchLayout.tsx';
import { useSearchOperationMonitor } from './useSearchOperationMonitor.ts';

const Column = styled.section`
  display: flex;
  flex-direction: column;
  height: 100%;

  > h2 {
    box-sizing: border-box;
    flex: none;
    height: 48px;
    margin: 0;
    padding: 0 16px;
    border-bottom: 1px solid ${({ theme }) => theme.colorBorderFourth};
    font-size: ${({ theme }) => theme.fontSizeL};
    font-weight: 600;
    line-height: 47px;
  }

  > h2 > small {
    margin-inline-start: 4px;
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 400;
  }
`;

export function AttachmentSearch(props: SearchViewProps) {
  const { mailListQueryParams: query, locateMailId } = props.search;
  const { t } = useTranslation();
  const { mailSDK, accountId } = useCoreSDK();
  const model = useMemo(
    () =>
      mailSDK.attachmentQueryAttachmentListRM({
        keyword: '',
        ...query.keywordParams,
        filterParams: query,
      }),
    [mailSDK, query],
  );
  const { value } = useReactiveValue(model);
  const isOffline = useIsOffline();
  // A search that failed, such as while offline, is cached with its error.
  useEffect(() => {
    if (!isOffline && model.value.loadingMoreError) void model.loadNextPage();
  }, [isOffline, model]);

  const { attachmentList, total, filterData, isLoadingMore, loadingMoreError: error } = value;
  const keywords = useHighlightKeywords(query);
  const actions = useFoundAttachmentActions();
  const [clickedId, setClickedId] = useState<string>();
  const { retry } = useSearchOperationMonitor({
    scopeKeyPrefix: 'attachment-search',
    requestIdentity: [accountId, query],
    isPending: isLoadingMore,
    error,
    isCurrentSnapshot: true,
    itemCount: attachmentList.length,
    reporter: operationReporter,
    reload: () => model.loadNextPage(),
  });

  const rows = (
    <Virtuoso
      key={JSON.stringify(query)}
      data={attachmentList}
      fixedItemHeight={attachmentRowHeight}
      increaseViewportBy={400}
      endReached={() => error || model.loadNextPage()}
      itemContent={(_index, item) => (
        <AttachmentRow
          item={item}
          keywords={keywords}
          actions={actions}
          isOpen={item.objectId === locateMailId && item.attachmentId === clickedId}
          onOpen={() => {
            setClickedId(item.attachmentId);
            props.onLocate(item.objectId);
          }}
        />
      )}
    />
  );
  return (
    <SearchLayout {...props} filterData={filterData} isPending={isLoadingMore}>
      <Column aria-label={t('search.tab.attachment')}>
        <h2>
          {t('search.tab.attachment')} {total ? <small>{formatCount(total)}</small> : null}
        </h2>
        {attachmentList.length > 0 ? (
          rows
        ) : (
          <CentringWrapper>
            <ResultPlaceholder
              query={query}
              error={error}
              retry={retry}
              isLoading={isLoadingMore}
            />
          </CentringWrapper>
        )}
        {error && attachmentList.length > 0 && (
          <ErrorResult
            noImage
            errorCode={error.code}
            reload={retry}
            style={{ height: 'auto', padding: 16 }}
          />
        )}
      </Column>
      {actions.previewNode}
    </SearchLayout>
  );
}
