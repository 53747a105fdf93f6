/*
 * Shows the entries as a row of buttons fixed to the screen near the selection's outline. The
 * first render is hidden but laid out, so that a layout effect can measure the menu's own size and
 * work out its place from that size, the outline and the wished placement. The effect runs again
 * when the outline, the settings or the number of entries change. A click hands the entry to the
 * caller, which decides what happens next.
 */
import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import type { MenuEntry } from '../contextMenu/contextMenu.ts';
import { BAR_DOT_HEIGHT } from './DragDot.tsx';
import type { MenuPlacement } from './mobileState.ts';
import type { Outline } from './outline.ts';

/** Between the menu and the selection, in pixels. The dots are there. */
const GAP = BAR_DOT_HEIGHT;
/**
 * The least distance in pixels between the menu and the edges of the screen.
 */
const MARGIN = 8;

const menuStyle: CSSProperties = {
  position: 'fixed',
  zIndex: 2,
  display: 'flex',
  boxSizing: 'border-box',
  maxWidth: `calc(100vw - ${2 * MARGIN}px)`,
  overflowX: 'auto',
  padding: 4,
  borderRadius: 8,
  border: '1px solid #8884',
  boxShadow: '0 4px 16px #0003',
  background: 'light-dark(#fff, #2a2d33)',
  color: 'light-dark(#1b1f26, #e8eaed)',
  font: "14px/20px 'Inter Variable', system-ui, sans-serif",
  userSelect: 'none',
  WebkitUserSelect: 'none',
};

const entryStyle: CSSProperties = {
  flex: 'none',
  padding: '10px 12px',
  border: 0,
  borderRadius: 4,
  background: 'none',
  color: 'inherit',
  font: 'inherit',
  whiteSpace: 'nowrap',
};

interface MobileMenuProps {
  entries: readonly MenuEntry[];
  /** Around the selection. */
  outline: Outline;
  placement: MenuPlacement;
  /** The menu stays where it belongs even if the screen ends there. */
  disableCollisionDetection: boolean;
  onChoose: (entry: MenuEntry) => void;
}

/** What can be done with the selection, on touch screens. */
export function MobileMenu({
  entries,
  outline,
  placement,
  disableCollisionDetection,
  onChoose,
}: MobileMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  // Undefined until the first measurement. The layout effect sets it before the browser paints, so
  // the menu isn't seen jumping into place.
  const [place, setPlace] = useState<{ left: number; top: number }>();
  const { left, right, top, bottom } = outline;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the entries give the menu its width.
  useLayoutEffect(() => {
    if (!menu.current) return;
    const { offsetWidth: width, offsetHeight: height } = menu.current;
    // With the page zoomed in by pinching, the visual viewport is smaller than the window.
    // Browsers without it get the window's size.
    const view = window.visualViewport ?? { width: innerWidth, height: innerHeight };
    const above = top - GAP - height;
    const below = bottom + GAP;
    // With 'auto', the menu goes above only if it fits: for a top of 100 and a height of 50, above
    // is 100 - 28 - 50 = 22, which is enough. For a top of 80 it is 2, less than the margin, so
    // the menu goes below.
    const isAbove = placement === 'top' || (placement === 'auto' && above >= MARGIN);
    const wanted = { left: (left + right - width) / 2, top: isAbove ? above : below };
    // In a view 400 wide, a menu 300 wide has a max of 100, so a wanted left of 120 becomes 92 and
    // leaves 8 at the right. If the menu is larger than the view, the outer max wins and it starts
    // at the margin.
    const clamp = (offset: number, max: number) => Math.max(MARGIN, Math.min(offset, max - MARGIN));
    setPlace(
      disableCollisionDetection
        ? wanted
        : {
            left: clamp(wanted.left, view.width - width),
            top: clamp(wanted.top, view.height - height),
          },
    );
  }, [entries.length, left, right, top, bottom, placement, disableCollisionDetection]);
  return (
    <div
      ref={menu}
      role="menu"
      data-testid="ostrand-mobile-menu"
      style={{ ...menuStyle, ...place, visibility: place ? 'visible' : 'hidden' }}
      // The editor keeps the focus.
      onMouseDown={(event) => event.preventDefault()}
    >
      {entries.map((entry) => (
        <button
          key={entry.key}
          type="button"
          role="menuitem"
          tabIndex={-1}
          style={entryStyle}
          onClick={() => onChoose(entry)}
        >
          {entry.name}
        </button>
      ))}
    </div>
  );
}
