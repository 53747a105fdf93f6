import type { ListGroup } from '../data/listItems.ts';

export interface GroupLoading {
  pageSize: number;
  /** While set, only this group may load. */
  autoLoadOnlyGroupKey?: string;
  /** While set, this group's failure is the only one shown and nothing else loads. */
  firstLoadMoreErrorGroupKey?: string;
}

/** The rows under a group's header: its items, then an error row or a page of skeletons. */
export function countGroupRows(group: ListGroup<unknown>, loading: GroupLoading): number {
  const { key, items, total, hasMore } = group;
  const {
    pageSize,
    autoLoadOnlyGroupKey: turnKey,
    firstLoadMoreErrorGroupKey: failedKey,
  } = loading;
  if (group.collapsed) return 0;
  if (turnKey !== undefined && turnKey !== key && items.length === 0) return 0;
  if (failedKey !== undefined) return items.length + (failedKey === key ? 1 : 0);
  if (!hasMore) return items.length;
  if (group.loadingMoreError) return items.length + 1;
  const withNextPage = items.length + pageSize;
  return total ? Math.max(Math.min(total, withNextPage), items.length + 1) : withNextPage;
}

export function hasGroupHeader(group: ListGroup<unknown>, loading: GroupLoading): boolean {
  const isUnknown = !group.collapsed && group.total === undefined && group.items.length === 0;
  return !isUnknown || Boolean(group.isOpened) || group.key === loading.firstLoadMoreErrorGroupKey;
}

export function mayAutoLoad(group: ListGroup<unknown>, loading: GroupLoading): boolean {
  const { autoLoadOnlyGroupKey: turnKey = group.key, firstLoadMoreErrorGroupKey } = loading;
  return !group.isLoadingMore && firstLoadMoreErrorGroupKey === undefined && turnKey === group.key;
}
