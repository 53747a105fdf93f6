import { flushSync } from 'react-dom';

const listeners = new Map<Element, () => void>();
let observer: ResizeObserver | undefined;

/**
 * Calls back when an element's size changes, before the change is painted. All elements share one
 * observer, so that a list of them is measured and rendered together.
 */
export function observeResize(element: Element, onResize: () => void): () => void {
  observer ??= new ResizeObserver((entries) =>
    flushSync(() => {
      for (const { target } of entries) listeners.get(target)?.();
    }),
  );
  listeners.set(element, onResize);
  observer.observe(element);
  return () => {
    listeners.delete(element);
    observer?.unobserve(element);
  };
}
