import { TextStyleButton } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import { type ReactNode, useEffect, useState } from 'react';
import {
  CentringWrapper,
  ListLoading,
  ListReachEndLoading,
  ListReachEndPlaceHolder,
  Result,
} from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LoadFailure } from '../tab/paneParts.tsx';
import { RowHeight } from './ContactItem.tsx';

export interface ListState {
  isLoading?: boolean;
  error?: BasicError;
  hasMore?: boolean;
  /** Also retries a page that failed. */
  loadMore?: () => void;
  /** Retries a list that has no pages. */
  reload?: () => void;
}

/** Returns the handler of a virtual list's `endReached`. It waits for a load that is running. */
export function useLoadAtEnd(length: number, { hasMore, isLoading, error, loadMore }: ListState) {
  const [reachedLength, setReachedLength] = useState(0);
  const isDue = length > 0 && reachedLength >= length && hasMore && !isLoading && !error;
  useEffect(() => {
    if (isDue) loadMore?.();
  }, [isDue, loadMore]);
  return (index: number) => setReachedLength(index + 1);
}

export function ListEnd({ error, isLoading, hasMore, loadMore, reload = loadMore }: ListState) {
  const { t } = useTranslation();
  if (!error || isLoading) return hasMore ? <ListReachEndLoading /> : <ListReachEndPlaceHolder />;
  return (
    <ListReachEndPlaceHolder role="alert">
      {t('misctext.loadFailed')}
      <TextStyleButton onClick={reload}>{t('misctext.retry')}</TextStyleButton>
    </ListReachEndPlaceHolder>
  );
}

export interface EmptyState {
  emptyText: string;
  emptyActions?: ReactNode;
}

/** Stands in for a list without rows: it is loading, has failed, or is really empty. */
export function NoRows(props: ListState & EmptyState) {
  const { isLoading, error, loadMore, reload = loadMore } = props;
  if (isLoading) return <ListLoading rowHeight={RowHeight} />;
  if (error) return <LoadFailure error={error} reload={() => reload?.()} />;
  return (
    <CentringWrapper style={{ padding: '0 24px', overflowY: 'auto' }}>
      <Result noImage type="noContent" subTitle={props.emptyText} extra={props.emptyActions} />
    </CentringWrapper>
  );
}
