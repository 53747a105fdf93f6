import { emailKey, type Person } from 'corvane-spec';

/** People, or ids. */
export type ListItem = Person | string;

/** What a user has changed of a list, which others may have changed by the time it is used. */
export interface ListEdits<Item extends ListItem = ListItem> {
  added: readonly Item[];
  removed: readonly Item[];
}

const keyOf = (item: ListItem) => (typeof item === 'string' ? item : emailKey(item.email));

function without<Item extends ListItem>(items: readonly Item[], others: readonly Item[]): Item[] {
  const excluded = new Set(others.map(keyOf));
  return items.filter((item) => !excluded.has(keyOf(item)));
}

/**
 * With earlier edits, also has what was added and taken back since: a save that seemed to fail may have
 * stored it.
 */
export function diffLists<Item extends ListItem>(
  saved: readonly Item[],
  edited: readonly Item[],
  { added, removed }: ListEdits<Item> = { added: [], removed: [] },
): ListEdits<Item> {
  const earlier = without([...added, ...removed], saved);
  return { added: without(edited, saved), removed: without([...saved, ...earlier], edited) };
}

export const editList = <Item extends ListItem>(
  saved: readonly Item[],
  { added, removed }: ListEdits<Item>,
): Item[] => [...without(saved, [...removed, ...added]), ...added];
