/** The white space of HTML attributes: a no-break space, for one, is not among it. */
export const htmlWhiteSpace = '\t\n\f\r ';

/** Takes the given characters off both ends; unlike a pattern, it looks at none of them twice. */
export function trimCharacters(text: string, characters: string): string {
  let start = 0;
  let end = text.length;
  while (start < end && characters.includes(text.charAt(start))) start++;
  while (end > start && characters.includes(text.charAt(end - 1))) end--;
  return text.slice(start, end);
}
