import type { MenuItem } from './loopNested.ts';

/**
 * The active keys by level. With a second entry the submenu of the first one is open; undefined
 * means that no entry is active.
 */
export type MenuPath = readonly (string | undefined)[];

export interface ActiveChangeOrigin {
  from: 'mouse' | 'keyboard';
}

/** Returns the handler of a change of the active entry at a menu's first level. */
export function createActiveChange({
  items,
  hasSubmenu,
  path,
  setPath,
  focusOwner,
}: {
  items: readonly MenuItem[];
  hasSubmenu: (item: MenuItem) => boolean;
  path: MenuPath;
  setPath: (path: MenuPath) => void;
  /** Changes the state, and returns the focus to the menu. */
  focusOwner: (changeState: () => void) => void;
}) {
  return function onActiveChange(key: string | undefined, { from }: ActiveChangeOrigin): void {
    const item = items.find((candidate) => candidate.key === key);
    if (!item) {
      // The submenu stays open while the pointer is on its way there.
      if (path.length === 1) setPath([undefined]);
    } else if (from === 'keyboard') focusOwner(() => setPath([key]));
    else setPath(hasSubmenu(item) ? [key, undefined] : [key]);
  };
}
