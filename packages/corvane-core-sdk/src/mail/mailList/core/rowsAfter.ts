/** The loaded rows that follow the reloaded start of a list; none if the two don't meet. */
export function rowsAfter<Item>(
  loaded: readonly Item[],
  reloaded: readonly Item[],
  getItemId: (item: Item) => string,
): Item[] {
  const ids = reloaded.map(getItemId);
  const index = loaded.findIndex((row) => getItemId(row) === ids.at(-1));
  const reloadedIds = new Set(ids);
  return index < 0 ? [] : loaded.slice(index + 1).filter((row) => !reloadedIds.has(getItemId(row)));
}
