import { type TabLocation, toTabLocation } from './tabLocation.ts';

export type TabHistoryEntry = TabLocation & { state?: { tabKey: string; moduleType: string } };

/**
 * The history that the tab controller mirrors the focused tab into. Pathnames stay percent-encoded,
 * so that a configuration decodes each segment exactly once. Listeners run synchronously.
 */
export interface TabHistory {
  readonly location: TabHistoryEntry;
  push(entry: TabHistoryEntry): void;
  replace(entry: TabHistoryEntry): void;
  /** Returns an unsubscribe function. */
  listen(listener: (entry: TabHistoryEntry) => void): () => void;
}

export function createMemoryHistory(initialUrl = '/'): TabHistory & {
  readonly length: number;
  go(steps: number): void;
} {
  const entries: TabHistoryEntry[] = [];
  const listeners = new Set<(entry: TabHistoryEntry) => void>();
  let index = 0;
  let location: TabHistoryEntry = toTabLocation(initialUrl);
  entries.push(location);

  function go(steps: number) {
    const entry = entries[index + steps];
    if (!entry) return;
    index += steps;
    location = entry;
    for (const listener of listeners) listener(entry);
  }

  return {
    get location() {
      return location;
    },
    get length() {
      return entries.length;
    },
    go,
    push(entry) {
      entries.splice(index + 1, entries.length, entry);
      go(1);
    },
    replace(entry) {
      entries[index] = entry;
      go(0);
    },
    listen(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
