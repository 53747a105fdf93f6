/**
 * At most `limit` UTF-16 units of a text, counted from `from`, without ever halving a surrogate
 * pair. Before the end of the text it always returns something, so that a loop over it ends.
 */
export function takeWholeCharacters(text: string, limit: number, from = 0): string {
  const end = from + (limit >= 1 ? Math.floor(limit) : 1);
  const halvesPair = (text.codePointAt(end - 1) ?? 0) > 0xffff;
  if (!halvesPair) return text.slice(from, end);
  return text.slice(from, end - 1) || text.slice(from, end + 1);
}
