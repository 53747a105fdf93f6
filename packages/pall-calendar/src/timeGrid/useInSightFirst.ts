import { type RefObject, useDeferredValue, useState } from 'react';
import type { Extent } from './layOutDayEvents.ts';

const nothing: readonly never[] = [];

/**
 * Leaves out the new items that are scrolled out of sight until the others are painted. If there
 * are none, the column renders only once.
 */
export function useInSightFirst<Item extends Extent>(
  items: readonly Item[],
  column: RefObject<HTMLElement | null>,
  getId: (item: Item) => unknown,
): readonly Item[] {
  const [mounted, setMounted] = useState(items);
  const content = mounted !== items && column.current?.closest('.vsg-time-content');

  let ready = items;
  if (content) {
    const { scrollTop, clientHeight } = content;
    const mountedIds = new Set(mounted.map(getId));
    ready = items.filter(
      (item) =>
        (item.top < scrollTop + clientHeight && item.top + item.height > scrollTop) ||
        mountedIds.has(getId(item)),
    );
  }
  const isComplete = ready.length === items.length;
  const deferred = useDeferredValue(isComplete ? nothing : items);
  if (!isComplete && deferred !== items) return ready;
  if (mounted !== items) setMounted(items);
  return items;
}
