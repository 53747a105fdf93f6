import { type RefObject, useLayoutEffect } from 'react';

const gapPx = 8;
/** The prompt, an answer's buttons and a few of its lines. */
const leastHeightPx = 280;

/** A margin in a table moves nothing. */
const findMovable = (element: Element, root: Element): Element => {
  let movable = element;
  for (let table = element.closest('table'); table && root.contains(table); ) {
    movable = table;
    table = table.parentElement?.closest('table') ?? null;
  }
  return movable;
};

/**
 * Keeps the panel below the line that the user works on, and makes room for it above the next one.
 * The room is an animation that has ended: it leaves no trace in the mail.
 */
export function usePanelPlace({
  panel,
  root,
  area,
  selectionEndNode,
  closestInsertAnchor,
  isVisible,
}: {
  panel: RefObject<HTMLElement | null>;
  root: HTMLElement;
  area: HTMLElement;
  selectionEndNode?: Element;
  closestInsertAnchor?: Element;
  isVisible: boolean;
}): void {
  useLayoutEffect(() => {
    const element = panel.current;
    if (!element || !isVisible || !selectionEndNode) return;
    const frame = root.ownerDocument.defaultView?.frameElement;
    const isFramed = !area.contains(root);
    const end = selectionEndNode === root ? root : findMovable(selectionEndNode, root);
    const next = closestInsertAnchor && findMovable(closestInsertAnchor, root);
    let room: Animation | undefined;
    let height = 0;

    /** Whether the user follows the panel's growth: they saw its end, and aren't writing the mail. */
    function isFollowed() {
      const { activeElement } = document;
      if (!element || activeElement === frame || root.contains(activeElement)) return false;
      const end = element.getBoundingClientRect().top + height;
      return end <= area.getBoundingClientRect().bottom + 1;
    }

    function place() {
      if (!element) return;
      const isGrowthFollowed = isFollowed();
      const maxHeight = Math.max(area.clientHeight - 2 * gapPx, leastHeightPx);
      element.style.setProperty('--assistant-panel-max-height', `${maxHeight}px`);
      if (end.isConnected) {
        const frameTop = (isFramed && frame?.getBoundingClientRect().top) || 0;
        const origin = area.getBoundingClientRect().top - area.scrollTop - frameTop;
        const bottom = end === root ? 0 : end.getBoundingClientRect().bottom - origin;
        // The text in a frame scrolls by itself, and the panel can't follow it out of view.
        const lowest = isFramed ? area.clientHeight - element.offsetHeight - gapPx : Infinity;
        element.style.top = `${Math.max(gapPx, Math.min(bottom + gapPx, lowest))}px`;
      }
      const previous = room;
      room = next?.animate(
        { marginTop: `${element.offsetHeight + 2 * gapPx}px` },
        { duration: 0, fill: 'forwards' },
      );
      previous?.cancel();
      height = element.offsetHeight;
      if (isGrowthFollowed) element.scrollIntoView({ block: 'nearest' });
    }

    place();
    element.scrollIntoView({ block: 'nearest' });
    const observer = new ResizeObserver(place);
    observer.observe(element);
    observer.observe(root);
    observer.observe(area);
    if (isFramed) root.ownerDocument.addEventListener('scroll', place);
    return () => {
      root.ownerDocument.removeEventListener('scroll', place);
      observer.disconnect();
      room?.cancel();
    };
  }, [panel, root, area, selectionEndNode, closestInsertAnchor, isVisible]);
}
