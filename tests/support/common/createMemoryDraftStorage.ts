/*
 * Keeps drafts in a map and tells the subscribers after each write or removal.
 */
import type { Backup, BackupStorage } from 'corvane-core-sdk';
import { err, GlobalErrCode, ok } from 'corvane-err-utils';

/** Takes the place of IndexedDB where there is none. */
export function createMemoryDraftStorage<Item extends Backup>(): BackupStorage<Item> {
  const items = new Map<string, Item>();
  const listeners = new Set<(written?: Item) => void>();

  async function change(apply: () => unknown, written?: Item) {
    // The change comes first, so a listener that reads the storage sees the new state. If it
    // throws, no listener is called.
    apply();
    for (const listener of listeners) listener(written);
    return ok();
  }

  return {
    async get(id) {
      const item = items.get(id);
      if (item) return ok(structuredClone(item));
      return err({
        code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_NOT_FOUND,
        reason: `no draft ${id}`,
      });
    },
    list: async () => ok(structuredClone([...items.values()])),
    // Stores a clone, as the reads return clones, so later edits to a draft don't reach the map.
    // Listeners get the caller's own object.
    set: (item) => change(() => items.set(item.id, structuredClone(item)), item),
    delete: (id) => change(() => items.delete(id)),
    clear: () => change(() => items.clear()),
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
