/** One remembered search. */
export type SearchHistoryItem =
  | { type: 'text'; value: string }
  | { type: 'people'; emails: string[]; value: string; displayEmail: string };

const isText = (value: unknown): value is string => typeof value === 'string';

/** Whether something that was stored is a remembered search. */
export function isSearchHistoryItem(item: unknown): item is SearchHistoryItem {
  if (typeof item !== 'object' || item === null || !('type' in item)) return false;
  if (!('value' in item) || !isText(item.value)) return false;
  if (item.type === 'text') return true;
  return (
    item.type === 'people' &&
    'emails' in item &&
    Array.isArray(item.emails) &&
    item.emails.every(isText) &&
    'displayEmail' in item &&
    isText(item.displayEmail)
  );
}

/** Keeps the first searches of each type, type by type; a type that isn't named is left out. */
export function trimAndSortHistoryItems({
  history,
  maxItemPerType,
  typeOrder,
}: {
  history: readonly SearchHistoryItem[];
  maxItemPerType: number;
  typeOrder: readonly SearchHistoryItem['type'][];
}): SearchHistoryItem[] {
  return typeOrder.flatMap((type) =>
    history.filter((item) => item.type === type).slice(0, maxItemPerType),
  );
}
