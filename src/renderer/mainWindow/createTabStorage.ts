import type { LocalBackupItem } from 'corvane-core-sdk';
import { jsonParse } from 'corvane-spec';
import { createIndexedDbBackupStorage } from './drafts/createIndexedDbBackupStorage.ts';

interface StoredTabs extends LocalBackupItem {
  tabs: string;
}

const readTime = (stored: string | null | undefined) => {
  const parsed = jsonParse(stored ?? 'null');
  const { storedAt } = Object(parsed.isOk() ? parsed.value : undefined) as { storedAt?: unknown };
  return typeof storedAt === 'number' ? storedAt : 0;
};

/**
 * Keeps the open tabs in local storage, which is there at once but reaches the disk only after some
 * time, and in a database, which has them when all processes end at the same moment.
 */
export function createTabStorage() {
  const database = createIndexedDbBackupStorage<StoredTabs>('tabs', '');
  const loaded = new Map<string, string>();
  return {
    /** Await it before `getItem`. */
    async load(): Promise<void> {
      const items = await database.list();
      if (items.isErr()) return console.error('Failed to read the open tabs', items.value);
      for (const { id, tabs } of items.value) loaded.set(id, tabs);
    },
    getItem(key: string): string | null {
      const [stored, copy] = [localStorage.getItem(key), loaded.get(key)];
      return copy !== undefined && readTime(copy) > readTime(stored) ? copy : stored;
    },
    setItem(key: string, tabs: string): void {
      localStorage.setItem(key, tabs);
      void database.set({ id: key, tabs, savedTime: Date.now(), localFiles: [] });
    },
  };
}
