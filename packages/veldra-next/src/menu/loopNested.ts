import type { ReactNode } from 'react';

export interface MenuItem {
  key: string;
  title?: ReactNode;
  icon?: ReactNode;
  isDisabled?: boolean;
  isDanger?: boolean;
  /** The entries of the item's submenu. */
  items?: readonly MenuEntry[];
}

/** Entries under a title of their own. */
export interface MenuGroup {
  title: ReactNode;
  items: readonly MenuEntry[];
}

/** "divider" is a separator, and any other string the text of an item. */
export type MenuEntry = string | MenuItem | MenuGroup;

/** What stands between items. The index counts within one list. */
export type MenuMarker =
  readonly ['divider', index: number] | readonly ['group', title: ReactNode, index: number];

const divider = 'divider';
const isItem = (entry: MenuEntry): entry is MenuItem =>
  typeof entry === 'object' && 'key' in entry && typeof entry.key === 'string';
const isGroup = (entry?: MenuEntry): entry is MenuGroup =>
  typeof entry === 'object' && !isItem(entry) && 'title' in entry && Array.isArray(entry.items);

/** Passes the items of a nested list on in their order, and what stands between them. */
export function loopNested(
  entries: readonly MenuEntry[],
  onItem: (item: MenuItem) => void,
  onMarker: (marker: MenuMarker) => void,
  textToItem: (text: string) => MenuItem,
): void {
  let count = 0;
  const addDivider = () => onMarker([divider, count++]);
  for (const [index, entry] of entries.entries()) {
    const isFirst = index === 0;
    const isLast = index === entries.length - 1;
    if (entry === divider) {
      if (!isFirst && !isLast) addDivider();
    } else if (typeof entry === 'string') onItem(textToItem(entry));
    else if (isItem(entry)) onItem(entry);
    else if (isGroup(entry)) {
      if (!isFirst && !isGroup(entries[index - 1])) addDivider();
      onMarker(['group', entry.title, count++]);
      loopNested(entry.items, onItem, onMarker, textToItem);
      if (!isLast) addDivider();
    }
  }
}
