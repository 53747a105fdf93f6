/*
 * Saves the open tabs as JSON under one storage key and reads them back. A change starts a short
 * timer; when it ends, the page is hidden or the stop function runs, the same `store` step writes
 * the snapshot. Reading trusts no type in the stored text and rebuilds each entry from checked
 * fields, so unknown properties don't get through.
 */
import { jsonParse } from 'corvane-spec';
import type { TabSnapshot } from './tabTypes.ts';

interface SnapshotSource {
  snapshot(): TabSnapshot;
  subscribeToChanges(listener: () => void): () => void;
}

type TabStorage = Pick<Storage, 'getItem' | 'setItem'>;

/** Reads a stored snapshot, leaving out every entry that is damaged. */
export function readTabSnapshot(storage: TabStorage, key: string): TabSnapshot | undefined {
  const stored = jsonParse(storage.getItem(key) ?? 'null');
  // Missing or unparsable text ends up as an empty record here, which then fails the version
  // check.
  const { version, tabInfos } = toRecord(stored.isOk() && stored.value);
  if (typeof version !== 'number' || !Array.isArray(tabInfos)) return undefined;
  return { version, tabInfos: tabInfos.flatMap(readEntry) };
}

const storingDelayMs = 100;

/**
 * Stores the snapshot soon after every change, so that tabs survive a crash; serialising all tabs
 * within a click would delay what the click shows. Returns a stop function.
 */
export function persistTabSnapshots(
  source: SnapshotSource,
  storage: TabStorage,
  getKey: () => string | undefined,
): () => void {
  let lastStored = '';
  let timer: ReturnType<typeof setTimeout> | undefined;

  function store() {
    clearTimeout(timer);
    timer = undefined;
    const key = getKey();
    try {
      const snapshot = JSON.stringify(source.snapshot());
      // The key is part of the comparison, so the same tabs are written again once the key
      // changes.
      if (!key || key + snapshot === lastStored) return;
      storage.setItem(key, snapshot);
      // Set only after the write succeeded, so that a failed one is tried again at the next
      // change.
      lastStored = key + snapshot;
    } catch (error) {
      console.error('Failed to store the open tabs', error);
    }
  }
  const storePending = () => timer !== undefined && store();

  const unsubscribe = source.subscribeToChanges(() => {
    // A running timer isn't restarted, so a steady stream of changes can't keep postponing the
    // write.
    timer ??= setTimeout(store, storingDelayMs);
  });
  window.addEventListener('pagehide', storePending);
  return () => {
    // Unsubscribing comes first, so no change can start a new timer after the final write.
    unsubscribe();
    window.removeEventListener('pagehide', storePending);
    storePending();
  };
}

function readEntry(entry: unknown): TabSnapshot['tabInfos'] {
  const { moduleType, location, isFocused, needsNotice } = toRecord(entry);
  const { pathname, search, hash } = toRecord(location);
  if (typeof moduleType !== 'string' || typeof pathname !== 'string') return [];
  if (typeof search !== 'string' || typeof hash !== 'string') return [];
  const tab = { moduleType, location: { pathname, search, hash }, isFocused: isFocused === true };
  return [needsNotice === true ? { ...tab, needsNotice } : tab];
}

function toRecord(value: unknown): Record<string, unknown> {
  return typeof value === 'object' ? { ...value } : {};
}
