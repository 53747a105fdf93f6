/*
 * Keeps a tab entry in two places of the browser's session history: its location in the fragment,
 * its tab key and module type in `history.state`. Since pushState and replaceState fire no
 * popstate event, a write announces its entry itself, while Back and Forward reach the same
 * listeners through popstate.
 */
import type { TabHistory, TabHistoryEntry } from './tabHistory.ts';
import { toTabLocation } from './tabLocation.ts';

/** Keeps the tab's location in the URL's fragment, since path and query belong to the page itself. */
export function createHashHistory(): TabHistory {
  const listeners = new Set<(entry: TabHistoryEntry) => void>();
  let location = readEntry();

  function announce(entry: TabHistoryEntry) {
    location = entry;
    for (const listener of listeners) listener(entry);
  }
  const write = (method: 'pushState' | 'replaceState') => (entry: TabHistoryEntry) => {
    history[method](entry.state, '', `#${entry.pathname}${entry.search}${entry.hash}`);
    announce(entry);
  };
  const onPopState = () => announce(readEntry());

  return {
    get location() {
      return location;
    },
    push: write('pushState'),
    replace: write('replaceState'),
    listen(listener) {
      listeners.add(listener);
      window.addEventListener('popstate', onPopState);
      return () => {
        listeners.delete(listener);
        if (listeners.size === 0) window.removeEventListener('popstate', onPopState);
      };
    },
  };
}

function readEntry(): TabHistoryEntry {
  const { tabKey, moduleType } = history.state ?? {};
  // The state counts only as a complete pair; a fragment typed by hand has none and yields
  // undefined.
  const hasState = typeof tabKey === 'string' && typeof moduleType === 'string';
  return {
    ...toTabLocation(window.location.hash.slice(1)),
    state: hasState ? { tabKey, moduleType } : undefined,
  };
}
