/*
 * Runs each cache operation on an IndexedDB connection of its own. `initParam` sets the
 * module-wide store names and version, so it has to come before the first operation. `run` then
 * opens the database, sends one request in one transaction, and closes the connection whether that
 * succeeds or fails.
 */
import { Deferred } from '../deferred/Deferred.ts';

const databaseName = 'webmail_ravelin';

/**
 * Names matter only during an upgrade. One that is added without a higher version gets no store
 * where the database already has that version, and operations on it reject.
 */
let storeNames: readonly string[] = [];
let databaseVersion = 1;

export function isIndexedDbSupported(): boolean {
  return 'indexedDB' in globalThis && 'IDBKeyRange' in globalThis;
}

/** Opens the database, and creates the stores that it lacks when `version` is new. */
function getConnection(names: readonly string[], version: number): Deferred<IDBDatabase> {
  const connection = new Deferred<IDBDatabase>();
  try {
    const request = indexedDB.open(databaseName, version);
    // Called only when the database is new or its stored version is lower than `version`.
    request.onupgradeneeded = () => {
      const { result: database } = request;
      for (const name of names) {
        // Created without a key path, which is why `setItem` passes the key to `put` separately.
        if (!database.objectStoreNames.contains(name)) database.createObjectStore(name);
      }
    };
    request.onerror = (event) => {
      event.preventDefault();
      connection.reject(request.error);
    };
    request.onsuccess = () => {
      // Another page may want to upgrade.
      request.result.onversionchange = () => request.result.close();
      connection.resolve(request.result);
    };
  } catch (e) {
    connection.reject(e);
  }
  return connection;
}

function run<Result>(
  storeName: string,
  mode: IDBTransactionMode,
  send: (store: IDBObjectStore) => IDBRequest<Result>,
): Deferred<Result> {
  return getConnection(storeNames, databaseVersion).then((database) => {
    const outcome = new Deferred<Result>();
    outcome.always(() => database.close());
    try {
      const transaction = database.transaction(storeName, mode);
      const request = send(transaction.objectStore(storeName));
      // Waits for the whole transaction instead of the request's success, since a write can still
      // be undone by an abort. A key that is absent resolves with undefined.
      transaction.oncomplete = () => outcome.resolve(request.result);
      // A failed request ends here too, because an unhandled request error aborts its transaction.
      transaction.onabort = () => outcome.reject(transaction.error ?? request.error);
    } catch (e) {
      // `transaction` throws for an unknown store, and `put` for a value that can not be cloned;
      // no event would report either.
      outcome.reject(e);
    }
    return outcome;
  });
}

/** Small caches in the page's IndexedDB. The caller chooses the keys. */
export const database = {
  /** Sets the stores and the version for all operations. */
  initParam(names: readonly string[], version: number): void {
    storeNames = names;
    databaseVersion = version;
  },
  getConnection,
  getItem: (store: string, key: IDBValidKey): Deferred<unknown> =>
    run(store, 'readonly', (objects) => objects.get(key)),
  setItem: (store: string, key: IDBValidKey, value: unknown): Deferred<unknown> =>
    run(store, 'readwrite', (objects) => objects.put(value, key)),
  removeItem: (store: string, key: IDBValidKey): Deferred<unknown> =>
    run(store, 'readwrite', (objects) => objects.delete(key)),
  getAll: (store: string): Deferred<unknown[]> =>
    run(store, 'readonly', (objects) => objects.getAll()),
};
