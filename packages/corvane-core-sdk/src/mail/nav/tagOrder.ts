import type { NavigationTag } from 'corvane-request-routes';

/** Older servers keep no order of the user's own. */
export function hasTagOrder(tags: readonly NavigationTag[]): boolean {
  const customTags = tags.filter(({ system }) => !system);
  return customTags.length > 0 && customTags.every(({ sortOrder }) => sortOrder);
}

/** System tags first, then the user's order or, without one, the order of the ids. */
export function sortTags(tags: readonly NavigationTag[]): NavigationTag[] {
  const byOrder = hasTagOrder(tags);
  const keyOf = ({ id, sortOrder }: NavigationTag) => (byOrder && sortOrder) || id;
  return tags.toSorted(
    (a, b) => Number(b.system) - Number(a.system) || compareKeys(keyOf(a), keyOf(b)),
  );
}

function compareKeys(a: string, b: string): number {
  return Number(a) - Number(b) || Number(a > b) - Number(a < b);
}
