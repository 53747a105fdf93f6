import { type RefObject, useLayoutEffect, useRef, useState } from 'react';

const moreButtonWidth = 32;

/** How many of the items fit into the row. Each item's element names itself in `data-item`. */
export function useFoldedItems(row: RefObject<HTMLElement | null>, itemIds: readonly string[]) {
  const [visibleCount, setVisibleCount] = useState(Number.POSITIVE_INFINITY);
  // A folded item can't be measured, so it counts with the width that it had last.
  const widths = useRef(new Map<string, number>());
  const signature = itemIds.join('\n');

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new count means other elements to observe
  useLayoutEffect(() => {
    const element = row.current;
    if (!element) return;
    const items = [...element.querySelectorAll<HTMLElement>(':scope > [data-item]')];
    const measure = () => {
      const available = element.clientWidth;
      if (available === 0) return;
      for (const item of items) widths.current.set(item.dataset.item ?? '', item.offsetWidth);
      let total = 0;
      const ends = signature.split('\n').map((id) => {
        total += widths.current.get(id) ?? 0;
        return total;
      });
      const room = total <= available ? available : available - moreButtonWidth;
      setVisibleCount(ends.filter((end) => end <= room).length);
    };
    measure();
    const observer = new ResizeObserver(measure);
    for (const observed of [element, ...items]) observer.observe(observed);
    return () => observer.disconnect();
  }, [row, signature, visibleCount]);

  return visibleCount;
}
