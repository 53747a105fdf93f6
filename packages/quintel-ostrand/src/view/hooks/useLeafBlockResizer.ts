import { type DependencyList, type RefObject, useEffect } from 'react';
import { Selector } from '../dom/Selector.ts';
import { throttle } from '../throttle.ts';

/** In milliseconds. */
export const THROTTLE_TIME_RESIZE = 100;

/** Calls `update` when the paragraph around an element gets another size. */
export function useLeafBlockResizer(
  element: RefObject<Element | null>,
  update: () => void,
  dependencies: DependencyList = [],
): void {
  useEffect(() => {
    const block = element.current?.closest(`[${Selector.leafBlock}]`);
    if (!block) return;
    const throttled = throttle(update, THROTTLE_TIME_RESIZE);
    const observer = new ResizeObserver(() => throttled());
    observer.observe(block);
    return () => {
      observer.disconnect();
      throttled.cancel();
    };
    // biome-ignore lint/correctness/useExhaustiveDependencies: callers say when to look again.
  }, dependencies);
}
