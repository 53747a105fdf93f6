import { type RefObject, useEffect } from 'react';

/** Keeps a scrollbar that lies over the rows in step with the element that scrolls them. */
export function useMirroredScrollbar(
  viewportRef: RefObject<HTMLElement | null>,
  scrollbarRef: RefObject<HTMLElement | null>,
): void {
  useEffect(() => {
    const viewport = viewportRef.current;
    const scrollbar = scrollbarRef.current;
    if (!viewport || !scrollbar) return;
    const listeners = new AbortController();
    const options = { capture: true, passive: true, signal: listeners.signal };
    // Reading the offset now would lay the page out in the middle of its changes.
    let mirroredTop: number | undefined;

    const mirror = () => {
      if (scrollbar.scrollTop !== viewport.scrollTop) scrollbar.scrollTop = viewport.scrollTop;
      mirroredTop = scrollbar.scrollTop;
    };
    const follow = () => {
      // Writing a mirrored offset back would interrupt the viewport's smooth scrolling.
      if (scrollbar.scrollTop !== mirroredTop) viewport.scrollTop = scrollbar.scrollTop;
    };
    viewport.addEventListener('scroll', mirror, options);
    scrollbar.addEventListener('scroll', follow, options);
    return () => listeners.abort();
  }, [viewportRef, scrollbarRef]);
}
