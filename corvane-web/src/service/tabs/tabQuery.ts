import { serializeQuery } from 'corvane-utils';

/** Reads a query parameter that occurs exactly once. */
export function readSingleParameter(search: string, name: string): string | undefined {
  const values = new URLSearchParams(search).getAll(name);
  return values.length === 1 ? values[0] : undefined;
}

/** Writes the defined parameters in their given order, with a leading "?" unless there are none. */
export function writeQuery(parameters: Record<string, string | undefined>): string {
  const query = serializeQuery(parameters);
  return query && `?${query}`;
}
