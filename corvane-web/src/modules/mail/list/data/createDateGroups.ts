import type { BasicError } from 'corvane-err-utils';
import { observable } from 'corvane-utils';
import type { SortOrder } from '../sortOptions.ts';
import { type GroupSource, loadingGroups } from './groupSource.ts';
import type { ListGroup, ListItem } from './listItems.ts';

export interface FastDateGroup {
  key: string;
  label: string;
  /** Epoch milliseconds; the start is included and the end is not. */
  startTime: number;
  endTime: number;
}

interface LoadState {
  hasMore: boolean;
  isLoadingMore: boolean;
  loadingMoreError?: BasicError;
}

interface FolderListModel<Value> {
  readonly value: Value;
  onUpdate(listener: () => void): () => void;
  loadMore(): void;
  reload(): Promise<void>;
  setHeld(isHeld: boolean): void;
}

/** What differs between a list of mails and one of conversations. */
export interface DateGroupKind<Value, Record> {
  getRecords: (value: Value) => readonly Record[];
  getTime: (record: Record) => number;
  toItem: (record: Record) => ListItem;
}

/** The part of a model's value that belongs to a group. The model may reach beyond the group. */
export function snapshotRmValueToGroup<Value extends LoadState, Record>(
  value: Value,
  { startTime, endTime }: FastDateGroup,
  order: SortOrder,
  { getRecords, getTime, toItem }: DateGroupKind<Value, Record>,
) {
  const items: ListItem[] = [];
  let hasPassed = false;
  for (const record of getRecords(value)) {
    const time = getTime(record);
    if (time >= startTime && time < endTime) items.push(toItem(record));
    else if (order === 'desc' ? time < startTime : time >= endTime) hasPassed = true;
  }
  const hasMore = value.hasMore && !hasPassed;
  return {
    items,
    hasMore,
    total: items.length === 0 && !hasMore ? 0 : undefined,
    isLoadingMore: !hasPassed && value.isLoadingMore,
    loadingMoreError: hasPassed ? undefined : value.loadingMoreError,
  };
}

/**
 * A folder in date groups. A group's model is bounded only at its near end, and the following
 * groups borrow the rows that reach into them: a sparse folder takes one request, not one a month.
 */
export function createDateGroups<Value extends LoadState, Record>({
  ranges,
  order,
  kind,
  connect,
  countByGroupKey,
}: {
  /** In display order. */
  ranges: readonly FastDateGroup[];
  order: SortOrder;
  kind: DateGroupKind<Value, Record>;
  connect: (window: { startTime: number } | { endTime: number }) => FolderListModel<Value>;
  /** Lets collapsed groups show their sizes and hides the empty ones. */
  countByGroupKey?: () => Promise<ReadonlyMap<string, number> | undefined>;
}): GroupSource {
  type Slot = FastDateGroup & {
    collapsed: boolean;
    isOpened?: boolean;
    rm?: FolderListModel<Value>;
    /** The model whose rows the group shows: its own, or that of an earlier group. */
    provider?: FolderListModel<Value>;
    snapshot?: { of: Value; group: ReturnType<typeof snapshotRmValueToGroup> };
  };
  const state = observable(loadingGroups);
  const slots = ranges.map((range): Slot => ({ ...range, collapsed: false }));
  const subscriptions: (() => void)[] = [];
  let counts: ReadonlyMap<string, number> | undefined;
  /** Groups fill one after another until the user skips an unfinished one by collapsing it. */
  let fillsInOrder = true;
  let isDisposed = false;

  function toGroup(slot: Slot): ListGroup<ListItem> {
    const { key, label, collapsed, isOpened, rm, provider } = slot;
    const value = provider?.value;
    if (value && slot.snapshot?.of !== value) {
      slot.snapshot = { of: value, group: snapshotRmValueToGroup(value, slot, order, kind) };
    }
    const { items = [], hasMore = true, total } = (value && slot.snapshot?.group) ?? {};
    const knownCount = hasMore ? counts?.get(key) : items.length;
    const isUnloaded = hasMore && items.length === 0;
    return {
      key,
      label,
      collapsed,
      isOpened,
      items,
      hasMore,
      total: collapsed || (isUnloaded && knownCount) ? knownCount : total,
      isLoadingMore: hasMore && Boolean(rm?.value.isLoadingMore),
      loadingMoreError: hasMore ? rm?.value.loadingMoreError : undefined,
    };
  }

  function publish() {
    let provider: Slot['provider'];
    for (const slot of slots) {
      const value = slot.rm?.value;
      if (value && (!value.hasMore || kind.getRecords(value).length > 0)) provider = slot.rm;
      slot.provider = provider;
    }
    const groups = slots.map(toGroup).filter(({ total, items }) => total !== 0 || items.length > 0);
    if (groups.some(({ collapsed, hasMore }) => collapsed && hasMore)) fillsInOrder = false;
    const autoLoadOnlyGroupKey = fillsInOrder ? groups.find((one) => one.hasMore)?.key : undefined;
    state.setValue({ groups, isLoadingGroups: false, autoLoadOnlyGroupKey });
  }

  function load(slot: Slot | undefined) {
    if (!slot || isDisposed) return;
    if (slot.rm) return slot.rm.loadMore();
    slot.rm = connect(order === 'desc' ? { endTime: slot.endTime } : { startTime: slot.startTime });
    subscriptions.push(slot.rm.onUpdate(publish));
    publish();
  }

  async function reloadAggregations() {
    const loaded = await countByGroupKey?.();
    if (isDisposed || !loaded) return;
    counts = loaded;
    publish();
  }

  function collapseAll(collapsed: boolean) {
    for (const slot of slots) Object.assign(slot, { collapsed, isOpened: false });
    publish();
  }

  load(slots[0]);
  return {
    state,
    loadMore: (key) => load(slots.find((slot) => slot.key === key)),
    async reload() {
      const [first, ...others] = slots;
      for (const unsubscribe of subscriptions.splice(1)) unsubscribe();
      for (const slot of others) slot.rm = undefined;
      fillsInOrder = true;
      counts = undefined;
      void first?.rm?.reload();
      collapseAll(false);
    },
    setCollapsed(key, collapsed) {
      const slot = slots.find((one) => one.key === key);
      if (slot) Object.assign(slot, { collapsed, isOpened: !collapsed });
      publish();
    },
    toggleAll() {
      const isAnyExpanded = state.getValue().groups.some(({ collapsed }) => !collapsed);
      if (isAnyExpanded) void reloadAggregations();
      collapseAll(isAnyExpanded);
    },
    setGroupsInView(keys) {
      // The empty groups on either side count as in view, since new mail would show there.
      const shownKeys = new Set(state.getValue().groups.map(({ key }) => key));
      const outOfView = slots.map(({ key }) => shownKeys.has(key) && !keys.includes(key));
      const first = slots.findIndex(({ key }) => keys.includes(key));
      const end = outOfView.indexOf(true, first);
      const inView = slots.slice(outOfView.lastIndexOf(true, first) + 1, end < 0 ? undefined : end);
      const needed = new Set(inView.flatMap(({ rm, provider }) => [rm, provider]));
      for (const { rm } of slots) rm?.setHeld(first >= 0 && !needed.has(rm));
    },
    dispose() {
      isDisposed = true;
      for (const unsubscribe of subscriptions) unsubscribe();
    },
  };
}
