import { GlobalErrCode } from 'corvane-err-utils';
import { type ReactNode, useEffect, useMemo } from 'react';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import {
  GroupedMailListPageSize,
  type GroupSource,
  type GroupsState,
} from '../data/groupSource.ts';
import { MailItemSkeleton } from '../rows/MailItemSkeleton.tsx';
import { getRowHeight } from '../rows/rowGeometry.ts';
import { GroupHeader, GroupHeaderHeight } from './GroupHeader.tsx';
import { countGroupRows, hasGroupHeader, mayAutoLoad } from './groupCounts.ts';
import { appendItemEntries, type ListView, ListViewport, type ViewEntry } from './ListViewport.tsx';
import {
  ErrorRowHeight,
  GroupedListError,
  ListSkeleton,
  ListStateArea,
  LoadMoreError,
  MissingGroups,
} from './listStates.tsx';
import { DecorationKeyPrefix } from './VirtualList.tsx';

/** Groups of mails or conversations under collapsible headers. Each loads when it comes into view. */
export function BaseGroupedList({
  view,
  source,
  state,
  onLoad,
  onSortByDate,
}: {
  view: ListView;
  source: GroupSource | undefined;
  state: GroupsState;
  onLoad: (trigger: 'RETRY' | 'LOAD_MORE', groupKey?: string) => void;
  onSortByDate: () => void;
}) {
  const { appearance, expanded, listRef } = view;
  const { groups, autoLoadOnlyGroupKey, isLoadingGroups, loadingGroupsError } = state;
  const { maxGroupCount } = state;
  const failedGroup = groups.find((group) => group.loadingMoreError && !group.collapsed);
  const firstLoadMoreErrorGroupKey = failedGroup?.key;
  const hasItems = groups.some(({ items }) => items.length > 0);
  const loading = useMemo(
    () => ({ pageSize: GroupedMailListPageSize, autoLoadOnlyGroupKey, firstLoadMoreErrorGroupKey }),
    [autoLoadOnlyGroupKey, firstLoadMoreErrorGroupKey],
  );

  function onRetryLoad() {
    onLoad('RETRY');
    void source?.reload();
  }
  const triggerLoadMore = useStableCallback((groupKey: string, trigger?: 'RETRY') => {
    if (trigger && !hasItems) return onRetryLoad();
    onLoad(trigger ?? 'LOAD_MORE', groupKey);
    source?.loadMore(groupKey);
  });

  const sortByDate = useStableCallback(onSortByDate);
  const entries = useMemo(() => {
    const rows: ViewEntry[] = [];
    const rowHeight = getRowHeight(appearance);
    for (const group of groups) {
      const { key: groupKey, items, loadingMoreError: error } = group;
      const headerKey = `${DecorationKeyPrefix}${groupKey}`;
      const add = (key: string, height: number, render: () => ReactNode) =>
        rows.push({ key, height, groupKey, render });

      if (hasGroupHeader(group, loading)) {
        const toggle = () => {
          listRef.current?.scrollIntoView(headerKey);
          listRef.current?.hold(headerKey);
          source?.setCollapsed(groupKey, !group.collapsed);
        };
        add(headerKey, GroupHeaderHeight, () => (
          <GroupHeader group={group} onToggle={toggle} onToggleAll={() => source?.toggleAll()} />
        ));
      }
      const rowCount = countGroupRows(group, loading);
      if (rowCount === 0) continue;
      appendItemEntries(rows, items, { appearance, expanded }, groupKey);
      if (error && rowCount > items.length) {
        add(`${headerKey}\0error`, ErrorRowHeight, () => (
          <LoadMoreError error={error} retry={() => triggerLoadMore(groupKey, 'RETRY')} />
        ));
        continue;
      }
      const load = mayAutoLoad(group, loading) ? () => triggerLoadMore(groupKey) : undefined;
      const render = () => (
        <AutoLoadSkeleton load={load}>
          <MailItemSkeleton {...appearance} />
        </AutoLoadSkeleton>
      );
      for (let index = items.length; index < rowCount; index++) {
        add(`${headerKey}\0${index}`, rowHeight, render);
      }
    }
    if (maxGroupCount) {
      const render = () => <MissingGroups maxGroupCount={maxGroupCount} sortByDate={sortByDate} />;
      rows.push({ key: `${DecorationKeyPrefix}\0end`, height: ErrorRowHeight, render });
    }
    return rows;
  }, [
    groups,
    maxGroupCount,
    loading,
    appearance,
    expanded,
    source,
    listRef,
    triggerLoadMore,
    sortByDate,
  ]);

  const groupError = failedGroup?.loadingMoreError;
  const isIndexUnavailable = groupError?.code === GlobalErrCode.MAIL_LIST_SEARCH_DATA_UNAVAILABLE;
  const listError =
    loadingGroupsError ?? (isIndexUnavailable && !hasItems ? groupError : undefined);
  if (listError && !hasItems) {
    return (
      <ListStateArea>
        <GroupedListError error={listError} retry={onRetryLoad} noImage={false} />
      </ListStateArea>
    );
  }
  if (groups.length === 0) {
    if (isLoadingGroups) return <ListSkeleton appearance={appearance} />;
    return <ListStateArea>{view.emptyNode}</ListStateArea>;
  }
  return (
    <>
      <ListViewport
        view={view}
        entries={entries}
        onRenderedChange={(rendered) =>
          source?.setGroupsInView([...new Set(rendered.flatMap(({ groupKey }) => groupKey ?? []))])
        }
      />
      {listError && (
        <div style={{ padding: '12px 0' }}>
          <GroupedListError error={listError} retry={onRetryLoad} noImage />
        </div>
      )}
    </>
  );
}

function AutoLoadSkeleton({ load, children }: { load?: () => void; children: ReactNode }) {
  useEffect(() => load?.(), [load]);
  return children;
}
