import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { MailListError } from '../../shared/MailListError.tsx';
import type { RegularList } from '../data/useRegularList.ts';
import { appendItemEntries, type ListView, ListViewport, type ViewEntry } from './ListViewport.tsx';
import {
  ErrorRowHeight,
  ListSkeleton,
  ListStateArea,
  LoadingRowHeight,
  LoadMoreError,
  MailListLoading,
} from './listStates.tsx';
import { DecorationKeyPrefix } from './VirtualList.tsx';

/** The next page is requested while this many loaded rows are still below the view. */
const prefetchRowCount = 40;

export function RegularListView({
  view,
  list,
  onLoad,
}: {
  view: ListView;
  list: Pick<
    RegularList,
    'items' | 'error' | 'hasMore' | 'total' | 'isLoading' | 'isFirstLoad' | 'loadMore'
  > & { reload: () => unknown };
  onLoad: (trigger: 'RETRY' | 'LOAD_MORE') => void;
}) {
  const { appearance, expanded } = view;
  const { items, error, hasMore, total } = list;
  const retry = useStableCallback(() => {
    onLoad('RETRY');
    if (hasMore && items.length > 0) list.loadMore();
    else void list.reload();
  });

  const entries = useMemo(() => {
    const rows: ViewEntry[] = [];
    appendItemEntries(rows, items, { appearance, expanded });
    const key = `${DecorationKeyPrefix}after ${items.length}`;
    if (error) {
      const render = () => <LoadMoreError error={error} retry={retry} />;
      rows.push({ key, height: ErrorRowHeight, render });
    } else if (hasMore) {
      rows.push({ key, height: LoadingRowHeight, render: () => <MailListLoading total={total} /> });
    }
    return rows;
  }, [items, appearance, expanded, error, hasMore, total, retry]);

  // Rows are counted rather than flagged, so that a new page starts out as not yet near its end.
  const [nearEndOf, setNearEndOf] = useState<number>();
  const isNearEnd = items.length === 0 || nearEndOf === items.length;
  const needsMore = isNearEnd && hasMore && !error && !list.isLoading;
  const loadMore = useEffectEvent(() => {
    onLoad('LOAD_MORE');
    list.loadMore();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a reload cancels a page request that is still queued.
  useEffect(() => {
    if (needsMore) loadMore();
  }, [needsMore, items]);

  if (items.length === 0 && view.placeholderNode) {
    return <ListStateArea>{view.placeholderNode}</ListStateArea>;
  }
  if (list.isFirstLoad) return <ListSkeleton appearance={appearance} />;
  if (items.length === 0) {
    return (
      <ListStateArea>
        {error ? <MailListError error={error} reload={retry} /> : view.emptyNode}
      </ListStateArea>
    );
  }
  return (
    <ListViewport
      view={view}
      entries={entries}
      onRenderedChange={(_rendered, remainingCount) =>
        setNearEndOf(remainingCount <= prefetchRowCount ? items.length : undefined)
      }
    />
  );
}
