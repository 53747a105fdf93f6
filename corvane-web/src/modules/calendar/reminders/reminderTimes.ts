/*
 * Keeps a map of numeric times per account and purpose in stored items. A read that fails or finds
 * nothing gives an empty map, and entries that aren't numbers are dropped. A write takes the full
 * map, not a change.
 */
import { getItem, setItem } from 'corvane-utils/dom';

/** What is remembered of an account's reminders across restarts. */
type Name = 'shown' | 'snoozed';

const getStoredKey = (name: Name, accountId: string) => `${name}-calendar-reminders:${accountId}`;

export function readReminderTimes(name: Name, accountId: string): Map<string, number> {
  const stored = getItem(getStoredKey(name, accountId));
  const entries = stored.isOk() ? Object.entries(stored.value ?? {}) : [];
  return new Map(
    entries.filter((entry): entry is [string, number] => typeof entry[1] === 'number'),
  );
}

export function writeReminderTimes(
  name: Name,
  accountId: string,
  times: ReadonlyMap<string, number>,
): void {
  setItem(getStoredKey(name, accountId), Object.fromEntries(times));
}
