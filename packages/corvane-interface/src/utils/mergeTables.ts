type Intersection<Tables extends readonly object[]> = Tables extends readonly [
  infer First,
  ...infer Rest extends object[],
]
  ? First & Intersection<Rest>
  : unknown;

/** Merges tables from several areas, and throws if two of them define the same key. */
export function mergeTables<Tables extends readonly object[]>(...tables: Tables) {
  const merged: Record<string, unknown> = {};
  for (const [key, value] of tables.flatMap((table) => Object.entries(table))) {
    if (Object.hasOwn(merged, key)) throw new Error(`Duplicate key: ${key}`);
    merged[key] = value;
  }
  return merged as Intersection<Tables>;
}
