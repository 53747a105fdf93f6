import { jsonParse } from 'corvane-spec';
import type { TabHistory, TabHistoryEntry } from './tabHistory.ts';
import { toTabLocation } from './tabLocation.ts';

/** By then, the page has usually painted what the user opened. */
const writeDelayMs = 250;

interface Change {
  method: 'pushState' | 'replaceState';
  entry: TabHistoryEntry;
}

/** What the browser doesn't have yet, for the page that follows a reload, a hang or a crash. */
const waitingKey = 'waitingHistory';

/**
 * Keeps the tab's location in the URL's fragment, since path and query belong to the page itself.
 * The browser's process works about as long on a new entry as the page works on showing a mail, so
 * it gets the entry a little later.
 */
export function createHashHistory(): TabHistory {
  const listeners = new Set<(entry: TabHistoryEntry) => void>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const lost = jsonParse(sessionStorage.getItem(waitingKey) ?? '[]');
  let waiting = lost.isOk() ? (lost.value as Change[]) : [];
  flush();
  let location = readEntry();

  function announce(entry: TabHistoryEntry) {
    location = entry;
    for (const listener of listeners) listener(entry);
  }
  function flush() {
    clearTimeout(timer);
    timer = undefined;
    for (const { method, entry } of waiting.splice(0)) {
      history[method](entry.state, '', `#${entry.pathname}${entry.search}${entry.hash}`);
    }
    sessionStorage.removeItem(waitingKey);
  }
  const write = (method: 'pushState' | 'replaceState') => (entry: TabHistoryEntry) => {
    const last = waiting.at(-1);
    if (last && method === 'replaceState') last.entry = entry;
    else waiting.push({ method, entry });
    sessionStorage.setItem(waitingKey, JSON.stringify(waiting));
    timer ??= setTimeout(flush, writeDelayMs);
    announce(entry);
  };
  function onPopState() {
    const entry = readEntry();
    const hasUnwrittenEntry = waiting.some(({ method }) => method === 'pushState');
    waiting = [];
    sessionStorage.removeItem(waitingKey);
    // Back from an entry that the browser didn't have yet has gone one entry too far.
    if (hasUnwrittenEntry && entry.state) history.forward();
    else announce(entry);
  }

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
  const hasState = typeof tabKey === 'string' && typeof moduleType === 'string';
  return {
    ...toTabLocation(window.location.hash.slice(1)),
    state: hasState ? { tabKey, moduleType } : undefined,
  };
}
