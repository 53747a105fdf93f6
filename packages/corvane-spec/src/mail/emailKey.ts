/** The form in which all spellings of one email address are the same. */
export const emailKey = (email: string): string => email.trim().toLowerCase();

/** The same for the same people, in whatever order and spelling. */
export const sortedEmailKeys = (people: readonly { email: string }[]): string[] =>
  people.map(({ email }) => emailKey(email)).sort();

/** An address that isn't known is nobody's. */
export function isSameEmail(one: string | undefined, other: string | undefined): boolean {
  return one && other ? emailKey(one) === emailKey(other) : false;
}

/** Keeps the first entry of each email address. */
export function uniqueByEmail<Entry extends { email: string }>(entries: readonly Entry[]): Entry[] {
  const seen = new Set<string>();
  return entries.filter(({ email }) => {
    const key = emailKey(email);
    return !seen.has(key) && seen.add(key);
  });
}
