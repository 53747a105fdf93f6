type ClassItem = string | number | boolean | null | undefined | object;

/** Joins texts, and the keys of records whose values are truthy. */
export function classnames(...items: readonly ClassItem[]): string {
  return items
    .filter((item) => Boolean(item))
    .flatMap((item) =>
      typeof item === 'string'
        ? item
        : Object.entries(item as object)
            .filter(([, isOn]) => isOn)
            .map(([name]) => name),
    )
    .join(' ');
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Compares one level deep. Neither the order nor the repetition of a list's elements counts. */
export function isEqual(first: unknown, second: unknown): boolean {
  if (Array.isArray(first) && Array.isArray(second)) {
    return first.length === second.length && first.every((element) => second.includes(element));
  }
  if (isRecord(first) && isRecord(second)) {
    const keys = Object.keys(first);
    return (
      keys.length === Object.keys(second).length &&
      keys.every((key) => Object.hasOwn(second, key) && first[key] === second[key])
    );
  }
  return first === second;
}

/** Drops the elements whose value under the key has occurred before. */
export function uniqBy<List>(list: List, key: PropertyKey): List {
  if (!Array.isArray(list)) return list;
  const values = new Set<unknown>();
  return list.filter((element) => {
    const value = element?.[key];
    const isNew = !values.has(value);
    values.add(value);
    return isNew;
  }) as List;
}
