/*
 * Searches, pages and deduplicates lists in memory, leaving the given arrays as they are.
 */
import type { Person } from 'corvane-spec';
import { ServiceRefusal } from '../ServiceRefusal.ts';

/** The entries whose name or email address contains the keyword. */
export function matching<Entry extends Person>(
  entries: readonly Entry[],
  keyword: string,
): Entry[] {
  // A blank keyword matches every entry.
  const wanted = keyword.trim().toLowerCase();
  return entries.filter(({ name, email }) => `${name} ${email}`.toLowerCase().includes(wanted));
}

export function pageAfterCursor<Item>(
  all: readonly Item[],
  { cursor, size }: { cursor?: string; size: number },
) {
  // The cursor is the index of the next entry, written as text; without one the page starts at 0.
  const start = Number(cursor || 0);
  if (!Number.isInteger(start) || start < 0) {
    throw new ServiceRefusal('cursor.invalid', 'The cursor is not valid.');
  }
  // Of 45 entries in pages of 20, cursor "20" leads on to "40", and "40" gives the last five
  // without a nextCursor.
  const hasMore = start + size < all.length;
  const nextCursor = hasMore ? `${start + size}` : undefined;
  return { items: all.slice(start, start + size), hasMore, nextCursor };
}

/** Keeps the first entry of each email address. */
export function distinctByEmail<Entry extends { email: string }>(entries: readonly Entry[]) {
  const seen = new Set<string>();
  return entries.filter(
    ({ email }) => !seen.has(email.toLowerCase()) && seen.add(email.toLowerCase()),
  );
}
