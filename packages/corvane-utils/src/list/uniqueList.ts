/** Adds an item at the end of a list that does not hold it yet. This client uses a `Set`. */
export function addItemToUniqueList<T>(list: readonly T[], item: T): readonly T[] {
  return list.includes(item) ? list : [...list, item];
}

/** Takes an item out of a list. This client uses a `Set`. */
export function removeItemFromUniqueList<T>(list: readonly T[], item: T): readonly T[] {
  const place = list.indexOf(item);
  return place < 0 ? list : list.toSpliced(place, 1);
}
