/**
 * Writes a run of white space so that all of it shows and a line can still break inside: plain and
 * hard spaces take turns, with a plain one in front of the next word.
 */
export function breakableSpaces(count: number, hardSpace: string): string {
  return (count % 2 === 1 ? ' ' : '') + `${hardSpace} `.repeat(Math.floor(count / 2));
}
