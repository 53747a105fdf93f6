/** Keeps the objects of rows that a reload left equal, so that memoised rows do not re-render. */
export function reuseUnchangedRows<Item>(
  oldRows: readonly Item[],
  newRows: readonly Item[],
  getItemId: (item: Item) => string,
): Item[] {
  const oldById = new Map<string, Item>();
  for (const row of oldRows) oldById.set(getItemId(row), row);
  return newRows.map((row) => {
    const old = oldById.get(getItemId(row));
    return old && old !== row && JSON.stringify(old) === JSON.stringify(row) ? old : row;
  });
}
