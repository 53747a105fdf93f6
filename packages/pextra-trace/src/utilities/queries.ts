/**
 * Writes records as queries and brings the queries of addresses into one order, so that equal ones
 * read the same. Both ways cut long values to this length, except those encoded twice.
 */
const maximumValueLength = 512;

/** A record as a query; `isEncodedTwice` is for values that pass through another URL. */
export function toQueryString(record: Record<string, unknown>, isEncodedTwice = false): string {
  return Object.entries(record)
    .map(([key, value]) => {
      const text = String(value);
      // The cut comes before the encoding, so it can't split an escape sequence. It can split a
      // surrogate pair, and `encodeURIComponent` would throw on the half that is left if
      // `toWellFormed` did not replace it.
      const encoded = isEncodedTwice
        ? encodeURIComponent(encodeURIComponent(text.toWellFormed()))
        : encodeURIComponent(text.slice(0, maximumValueLength).toWellFormed());
      return `${encodeURIComponent(key.toWellFormed())}=${encoded}`;
    })
    .join('&');
}

function parseQuery(query: string): Map<string, string[]> {
  const values = new Map<string, string[]>();
  const pairs = query.trim().replace(/^[?#&]/, '');
  if (!pairs) return values;
  for (const pair of pairs.split('&')) {
    const [key = '', ...rest] = pair.replaceAll('+', ' ').split('=');
    values.set(key, [...(values.get(key) ?? []), rest.join('=')]);
  }
  return values;
}

/** Sorts the query of a URL, or a bare one, and leaves the ignored keys out. */
export function filterUrlQuery(address: string, ignoredKeys: readonly string[] = []): string {
  // Without ignored keys nothing is sorted or cut either.
  if (!address || ignoredKeys.length === 0) return address;
  const isBare = !address.includes('?');
  if (isBare && address.includes('http')) return address;
  const [base = '', query = ''] = isBare ? ['', address] : address.split('?');
  const pairs = [...parseQuery(query)]
    .filter(([key]) => !ignoredKeys.includes(key))
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([key, values]) => {
      const value = values.join(',');
      return value ? `${key}=${value.slice(0, maximumValueLength)}` : key;
    });
  return `${base}${isBare ? '' : '?'}${pairs.join('&')}`;
}
