/**
 * Picks the items that pass a test, and puts what was made of them back into their places. Where
 * replacements run out, the items stay.
 */
export function filterRecover<T>(
  list: readonly T[],
  predicate: (item: T) => boolean,
): { filtered: T[]; recover: (replacements: readonly T[]) => T[] } {
  const passes = list.map((item) => predicate(item));
  return {
    filtered: list.filter((_, index) => passes[index]),
    recover: (replacements) => {
      const rest = replacements.values();
      return list.map((item, index) => {
        const replacement = passes[index] ? rest.next() : undefined;
        return !replacement || replacement.done ? item : replacement.value;
      });
    },
  };
}
