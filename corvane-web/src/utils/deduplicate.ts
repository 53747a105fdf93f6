/** Keeps the first element of each key. Returns the same array when nothing was removed. */
export function deduplicateRecordArray<Item>(
  items: Item[],
  getKey: (item: Item) => unknown,
): Item[] {
  const seen = new Set<unknown>();
  const kept = items.filter((item) => {
    const key = getKey(item);
    return !seen.has(key) && seen.add(key);
  });
  return kept.length === items.length ? items : kept;
}
