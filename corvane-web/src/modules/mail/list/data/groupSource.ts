import type { BasicError } from 'corvane-err-utils';
import type { ReadonlyObservable } from 'corvane-utils';
import { useCallback, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import type { ListGroup, ListItem } from './listItems.ts';

/** Mails per page of one group. */
export const GroupedMailListPageSize = 100;

export interface GroupsState {
  groups: readonly ListGroup<ListItem>[];
  total?: number;
  isLoadingGroups: boolean;
  loadingGroupsError?: BasicError;
  /** Set when there may be more groups than these, which can't be listed. */
  maxGroupCount?: number;
  /** While set, only this group loads. */
  autoLoadOnlyGroupKey?: string;
}

/** The groups of one query and order, with the models that fill them. */
export interface GroupSource {
  state: ReadonlyObservable<GroupsState>;
  loadMore: (groupKey: string) => void;
  reload: () => Promise<void>;
  setCollapsed: (groupKey: string, collapsed: boolean) => void;
  toggleAll: () => void;
  /** The other groups put off their background reloads until they are shown again. */
  setGroupsInView: (groupKeys: readonly string[]) => void;
  dispose: () => void;
}

export const loadingGroups: GroupsState = { groups: [], isLoadingGroups: true };

/**
 * Runs the source that `create` returns, and disposes it before the next one starts. Nothing of a
 * previous source is ever returned.
 */
export function useGroupSource(create: () => GroupSource | undefined) {
  const [running, setRunning] = useState<{ create: typeof create; source: GroupSource }>();
  useLayoutEffect(() => {
    const source = create();
    setRunning(source && { create, source });
    return source?.dispose;
  }, [create]);

  const source = running?.create === create ? running.source : undefined;
  const state = useSyncExternalStore(
    useCallback((notify) => source?.state.subscribe(notify) ?? (() => undefined), [source]),
    () => source?.state.getValue() ?? loadingGroups,
  );
  return { source, state };
}
