import { type RefObject, useEffect, useEffectEvent } from 'react';

/** For what floats over the page without being rendered into the body. */
const ignored = '[data-layout-ignore-click="1"]';

function containsPoint(element: Element, { clientX: x, clientY: y }: MouseEvent): boolean {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  return x >= left && x < right && y >= top && y < bottom;
}

/** False when something covers the panel, such as a dialog, or when its tab is hidden. */
function isFrontMost(panel: Element): boolean {
  const { left, top } = panel.getBoundingClientRect();
  // Far enough in to clear a rounded corner and a neighbouring resizer.
  return panel.contains(panel.ownerDocument.elementFromPoint(left + 8, top + 8));
}

/** Calls `onHide` when the user clicks outside the open slide-over panel. */
export function useSlidePanelOutsideClick({
  isOpen,
  panelRef,
  listRef,
  closesOnListClick,
  onHide,
}: {
  isOpen: boolean;
  panelRef: RefObject<HTMLElement | null>;
  listRef: RefObject<HTMLElement | null>;
  closesOnListClick: boolean;
  onHide: (() => void) | undefined;
}): void {
  const handleClick = useEffectEvent((event: MouseEvent) => {
    const { target } = event;
    const panel = panelRef.current;
    const list = listRef.current;
    if (!panel || !list || !(target instanceof Element) || target.closest(ignored)) return;
    // Menus, toasts and dialogs are rendered into the body, beside the page that they float over.
    if (!target.closest('body > *')?.contains(panel)) return;
    if (containsPoint(panel, event) || (!closesOnListClick && containsPoint(list, event))) return;
    if (isFrontMost(panel)) onHide?.();
  });

  useEffect(() => {
    const page = panelRef.current?.ownerDocument;
    if (!isOpen || !page) return;
    // On the press: a text selection that is released outside the panel also ends in a click.
    const listener = (event: MouseEvent) => event.button === 0 && handleClick(event);
    page.addEventListener('mousedown', listener, true);
    return () => page.removeEventListener('mousedown', listener, true);
  }, [isOpen, panelRef]);
}
