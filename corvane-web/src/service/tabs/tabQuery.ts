/** Reads a query parameter that occurs exactly once. */
export function readSingleParameter(search: string, name: string): string | undefined {
  const values = new URLSearchParams(search).getAll(name);
  return values.length === 1 ? values[0] : undefined;
}

/** Writes the defined parameters in their given order, with a leading "?" unless there are none. */
export function writeQuery(parameters: Record<string, string | undefined>): string {
  const query = Object.entries(parameters)
    .flatMap(([name, value]) =>
      value === undefined ? [] : `${encodeURIComponent(name)}=${encodeURIComponent(value)}`,
    )
    .join('&');
  return query && `?${query}`;
}
