/*
 * Finds or changes an item in a list of settings and throws a refusal if there is none.
 */
import { ServiceRefusal } from '../ServiceRefusal.ts';

export function findOrRefuse<Item>(
  items: readonly Item[],
  matches: (item: Item) => boolean,
  noun: string,
): Item {
  const item = items.find(matches);
  if (!item) throw new ServiceRefusal('setting.notFound', `This ${noun} no longer exists.`);
  return item;
}

/** Replaces the matching item, or removes it when `change` returns nothing. */
export function changeOrRefuse<Item>(
  items: readonly Item[],
  matches: (item: Item) => boolean,
  noun: string,
  change: (item: Item) => Item | undefined,
): Item[] {
  // The item is then compared by identity, so only the first match changes even if several would
  // fit. The given list stays untouched.
  const found = findOrRefuse(items, matches, noun);
  return items.flatMap((item) => (item === found ? (change(item) ?? []) : [item]));
}
