/** Masks the middle of a text that has at least `maxLength` characters. */
export function ellipsisTextInMiddle({
  text,
  maxLength,
  ellipsisStr = '***',
}: {
  text: string;
  maxLength: number;
  ellipsisStr?: string;
}): string {
  if (text.length < maxLength) return text;
  const kept = Math.floor(maxLength / 2);
  return text.slice(0, kept) + ellipsisStr + text.slice(text.length - kept);
}
