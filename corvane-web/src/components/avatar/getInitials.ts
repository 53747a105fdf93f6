const ideographs = /[\p{Script=Han}\p{Script=Hangul}\p{Script=Hiragana}\p{Script=Katakana}]/u;

/** The first letters of a name's first and last word, or the first letter of the address. */
export function getInitials(displayName: string | undefined, email: string | undefined): string {
  // "Ada Byrne (Sales)" and "ada@example.com" are both used as names.
  const name = displayName?.replace(/\([^()]*\)|<[^<>]*>|@.*/g, '') ?? '';
  const [first, ...others] = name.match(/(?<![\p{L}\p{M}\p{N}'’-])[\p{L}\p{N}]/gu) ?? [];
  if (!first) return email?.match(/[\p{L}\p{N}]/u)?.[0].toUpperCase() ?? '?';
  return ideographs.test(first) ? first : (first + (others.at(-1) ?? '')).toUpperCase();
}
