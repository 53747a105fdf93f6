const databaseName = 'corvane-tabs';
const storeName = 'snapshots';
/** A database that doesn't open must not keep the window from doing so. */
const longestLoadMs = 1000;

/** Deletes the tabs of all accounts; those that are open now are stored again with their next change. */
export function deleteStoredTabs(): void {
  indexedDB.deleteDatabase(databaseName);
}

/**
 * Keeps the open tabs. The browser writes `localStorage` to the disk up to minutes later, and a logout
 * ends it without a warning: the tabs opened since would be gone, and closed ones would come back. So a
 * start reads a copy that is written at once.
 */
export function createTabStorage() {
  const copies = new Map<IDBValidKey, string>();
  let database: IDBDatabase | undefined;
  // A reload can end the page before its latest copy is written.
  const [navigation] = performance.getEntriesByType('navigation');
  const isReload = (navigation as PerformanceNavigationTiming | undefined)?.type === 'reload';

  function connect(onEnd?: () => void): void {
    const opening = indexedDB.open(databaseName);
    opening.onupgradeneeded = () => opening.result.createObjectStore(storeName);
    opening.onerror = () => onEnd?.();
    opening.onsuccess = () => {
      database = opening.result;
      database.onversionchange = () => {
        close();
        connect();
      };
      const transaction = database.transaction(storeName);
      transaction.objectStore(storeName).openCursor().onsuccess = ({ target }) => {
        const cursor = (target as IDBRequest<IDBCursorWithValue | null>).result;
        if (cursor) copies.set(cursor.key, cursor.value);
        cursor?.continue();
      };
      transaction.oncomplete = () => onEnd?.();
      transaction.onabort = () => onEnd?.();
    };
  }

  function close(): void {
    database?.close();
    database = undefined;
  }

  return {
    /** Resolves once `getItem` knows what is stored. */
    loaded: new Promise<void>((resolve) => {
      connect(resolve);
      setTimeout(resolve, longestLoadMs);
    }),
    getItem: (key: string) => (isReload ? undefined : copies.get(key)) ?? localStorage.getItem(key),
    setItem(key: string, value: string): void {
      copies.set(key, value);
      localStorage.setItem(key, value);
      const transaction = database?.transaction(storeName, 'readwrite');
      transaction?.objectStore(storeName).put(value, key);
      transaction?.commit();
    },
    dispose: close,
  };
}
