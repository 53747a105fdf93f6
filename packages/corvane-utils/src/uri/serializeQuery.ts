/** Writes a URL query in the record's order, percent-encoded and without the absent values. */
export function serializeQuery(params: Readonly<Record<string, string | undefined>>): string {
  return Object.entries(params)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name}=${encodeURIComponent(`${value}`.toWellFormed())}`)
    .join('&');
}
