/** A table that returns nothing for a key that it does not hold, whatever text comes as the key. */
export type LookupTable<Value> = Readonly<Record<string, Value | undefined>>;

/** Makes a lookup table; unlike a plain object, it holds no "constructor" or "toString". */
export function lookupTable<Value>(
  entries: Iterable<readonly [string, Value]>,
): LookupTable<Value> {
  return Object.assign(Object.create(null), Object.fromEntries(entries));
}
