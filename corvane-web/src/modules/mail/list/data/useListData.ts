/*
 * Runs the hooks of all list modes on every render, as React requires, and uses the one that
 * chooseListMode picks. The regular and date-grouped hooks idle through their skip flags, and the
 * sorted one idles without a sort value. The chosen source's groups or rows are then flattened
 * into items, ids, a total and an error, so that callers need not know the mode. Reloads go to
 * that same source, and load states go to the operation monitor.
 */
import type { MailListQueryParams } from 'corvane-core-sdk';
import { isNetworkFailure } from 'corvane-err-utils';
import { MailItemNameShowMode, MailItemType } from 'corvane-interface';
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { type MainTimeZone, useFeatureSet, useIsOffline } from '#web/hooks/index.ts';
import { useNavigation } from '../../shared/useNavigation.ts';
import { chooseListMode } from '../listMode.ts';
import { isOutgoingFolder, type SortValue } from '../sortOptions.ts';
import { GroupedMailListPageSize } from './groupSource.ts';
import { getItemId, type ListItem } from './listItems.ts';
import {
  useFastSortByDateGroupedMailList,
  useFastSortByDateGroupedSessionList,
  useMailListDayStart,
} from './useFastDateGroups.ts';
import { useGroupedMailList } from './useGroupedMailList.ts';
import { useListOperationMonitor } from './useListOperationMonitor.ts';
import { useRegularList } from './useRegularList.ts';

/**
 * Gives concat its element type. concat returns a new array, so this shared one stays empty.
 */
const noItems: readonly ListItem[] = [];

/** Chooses the list's mode, runs that mode's data source, and presents all modes alike. */
export function useListData({
  query,
  sortValue,
  enableSessionModeForCurrentQuery,
  pageSize,
  timeZone,
}: {
  query: MailListQueryParams;
  sortValue: SortValue | undefined;
  enableSessionModeForCurrentQuery: boolean;
  pageSize: number;
  timeZone: MainTimeZone;
}) {
  const { mailListDefaultSortByDateDesc, sessionListDefaultSortByDateDesc } = useFeatureSet();
  const { foldersIdMap } = useNavigation().navigationData;
  const { folderId } = query;
  // A sort value switches conversations off, so a sorted list consists of mails.
  const showsSessions = enableSessionModeForCurrentQuery && !sortValue;
  const isOffline = useIsOffline();
  // Includes the row type, so switching between mails and conversations in one folder counts as
  // another list.
  const folderKey = `${folderId} ${showsSessions}`;
  /** The folder that was opened offline. What is kept for reading offline has no date groups. */
  const [ungroupedKey, setUngroupedKey] = useState<string>();
  // Set during render, so React renders again before it shows anything. After the reset the first
  // condition is false, which ends the repetition. Without the reset, coming back to the folder
  // later would still find it ungrouped.
  if (ungroupedKey !== undefined && ungroupedKey !== folderKey) setUngroupedKey(undefined);
  const groupsByDate = showsSessions
    ? sessionListDefaultSortByDateDesc
    : mailListDefaultSortByDateDesc;
  const mode = chooseListMode({
    query,
    isSorted: sortValue !== undefined,
    isPaginationMode: pageSize > 0,
    groupsByDate: groupsByDate && ungroupedKey !== folderKey,
  });
  const isFast = mode === 'fast-grouped';
  const nameShowMode = MailItemNameShowMode[isOutgoingFolder(folderId) ? 'TO' : 'FROM'];

  const skip = mode !== 'regular';
  const regular = useRegularList({ query, showsSessions, nameShowMode, pageSize, skip });
  const sorted = useGroupedMailList({
    query,
    sortValue,
    pageSize: GroupedMailListPageSize,
    timeZone,
  });
  const dayStart = useMailListDayStart(timeZone, isFast);
  const byDate = { folderId, order: 'desc', dayStart, timeZone } as const;
  // At most one of the two date-grouped hooks has a source: the skip flags are opposite in
  // showsSessions, and both are true outside the fast mode.
  const mails = useFastSortByDateGroupedMailList({ ...byDate, skip: !isFast || showsSessions });
  const sessions = useFastSortByDateGroupedSessionList({
    ...byDate,
    skip: !isFast || !showsSessions,
  });
  const fast = showsSessions ? sessions : mails;
  // Undefined in regular mode, so the code below tests this value to decide which source to read.
  const grouped = { regular: undefined, grouped: sorted, 'fast-grouped': fast }[mode];
  const groups = grouped?.state.groups;
  const hasNetworkFailure = groups?.some(
    ({ loadingMoreError }) => loadingMoreError && isNetworkFailure(loadingMoreError.code),
  );
  // An empty group list passes this test too, so an offline start falls back before any range
  // exists. A single loaded item in any group is enough to keep the groups. Storing the key makes
  // the next render pass groupsByDate as false.
  if (isFast && (isOffline || hasNetworkFailure) && groups?.every((group) => !group.items.length)) {
    setUngroupedKey(folderKey);
  }

  // The first array holds the items of every group, the second leaves out collapsed groups. In
  // regular mode both are the same array.
  const [items, shownItems] = useMemo(() => {
    if (!groups) return [regular.items, regular.items];
    const join = (joined: typeof groups) => noItems.concat(...joined.map((group) => group.items));
    return [join(groups), join(groups.filter(({ collapsed }) => !collapsed))];
  }, [groups, regular.items]);
  // A mail can have a row in several groups, but its id is kept once, at its first place: rows of
  // m1, m2 and again m1 give m1, m2.
  const ids = useMemo(() => [...new Set(items.map(getItemId))], [items]);
  const shownIds = useMemo(() => [...new Set(shownItems.map(getItemId))], [shownItems]);
  const isComplete = groups ? groups.every(({ hasMore }) => !hasMore) : regular.isComplete;

  function getTotal() {
    // The sorted source knows its own total. Counting items here would count a mail once for each
    // group that lists it.
    if (mode === 'grouped') return sorted.state.total;
    // The number of conversations would appear only once the last of them has loaded.
    if (isFast && showsSessions) return undefined;
    if (isComplete) return items.length;
    // A folder's total counts mails, and the desktop's cache reports it as 0 when it has none.
    const isFolderOfMails = folderId && Object.keys(query).length === 1 && !showsSessions;
    // Keys count even when their value is undefined, so a query with a folder and an unset filter
    // gets no folder total.
    const folderTotal = isFolderOfMails ? foldersIdMap[folderId]?.totalCount : undefined;
    // A total of 0 from the regular list is kept, while a folder total of 0 becomes undefined.
    return regular.total ?? (folderTotal || undefined);
  }

  /** Changes when the list starts over with other rows. */
  const key = JSON.stringify([
    query,
    sortValue,
    mode,
    showsSessions,
    regular.pageControl?.currentPageNumber,
  ]);
  // The snapshot is rebuilt on each render from the chosen source. In regular mode the group list
  // is empty, and the first load counts as loading even before isLoading is set.
  const startOperation = useListOperationMonitor(key, {
    initial: {
      itemCount: items.length,
      isGrouped: groups !== undefined,
      error: grouped ? grouped.state.loadingGroupsError : regular.error,
      isLoading: grouped ? grouped.state.isLoadingGroups : regular.isLoading || regular.isFirstLoad,
    },
    groups: (groups ?? []).map(({ key, loadingMoreError, isLoadingMore }) => ({
      key,
      error: loadingMoreError,
      isLoading: isLoadingMore,
    })),
  });

  // Clearing the key lets date groups be tried again in a folder that had fallen back. The reload
  // below still goes to the source of the current render.
  function reload() {
    setUngroupedKey(undefined);
    void (grouped ? grouped.source?.reload() : regular.reload());
  }
  // For a failed group this is the group itself, not its error, so the value serves only as a sign
  // that something failed.
  const error = grouped
    ? (grouped.state.loadingGroupsError ?? groups?.find((one) => one.loadingMoreError))
    : regular.error;
  // As an effect event it sees the latest error, items and source, without making the effect below
  // run again when they change. A list that already shows rows is left alone.
  const reloadFailed = useEffectEvent(() => {
    if (error && items.length === 0) reload();
  });
  // Holds the connection state of the previous effect run, so a reload follows the step from
  // offline to online and not a mount that is already online.
  const wasOffline = useRef(isOffline);
  useEffect(() => {
    if (wasOffline.current && !isOffline) reloadFailed();
    wasOffline.current = isOffline;
  }, [isOffline]);

  return {
    key,
    itemType: showsSessions ? MailItemType.session : MailItemType.mail,
    nameShowMode,
    regular,
    grouped,
    /** Everything that is loaded, in display order. */
    items,
    ids,
    /** Without the items of collapsed groups. */
    shownItems,
    shownIds,
    isComplete,
    /** Nothing can be shown yet. */
    isFirstLoad:
      items.length === 0 && (grouped ? grouped.state.isLoadingGroups : regular.isFirstLoad),
    total: getTotal(),
    reload,
    /** Tells telemetry that the view starts a load. */
    reportLoad(trigger: 'RETRY' | 'LOAD_MORE', groupKey?: string) {
      // Without a key, the first group with an error is taken as the target. If no group has
      // failed, the load is reported for the whole list.
      const target = groupKey ?? groups?.find((group) => group.loadingMoreError)?.key;
      startOperation(
        target === undefined
          ? { trigger, source: 'LIST' }
          : { trigger, source: 'GROUP', groupKey: target },
      );
    },
  };
}
