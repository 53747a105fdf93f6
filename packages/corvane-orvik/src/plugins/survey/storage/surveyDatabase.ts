/**
 * Stores values by key in a single object store of IndexedDB. The connection is opened on first
 * use and its promise shared, so overlapping calls wait for one open request. Each operation has
 * its own transaction, so a read followed by a write is not atomic; surveyStore.ts holds a lock
 * around such pairs.
 */
const databaseName = 'orvik-survey';
export const ORVIK_OBJECT_STORE_NAME = 'lists';

let database: Promise<IDBDatabase> | undefined;

function openDatabase(): Promise<IDBDatabase> {
  database ??= new Promise((resolve, reject) => {
    const request = indexedDB.open(databaseName, 1);
    request.onupgradeneeded = () => request.result.createObjectStore(ORVIK_OBJECT_STORE_NAME);
    request.onsuccess = () => {
      request.result.onclose = () => {
        // Forgetting a connection that the browser closed makes the next call open a new one.
        database = undefined;
      };
      resolve(request.result);
    };
    request.onerror = () => {
      // Otherwise all later calls would get this same rejection.
      database = undefined;
      reject(request.error);
    };
  });
  return database;
}

/** Runs one operation in a transaction of its own; resolves to its request once that is complete. */
export async function handleLocalStoreData(
  mode: IDBTransactionMode,
  method: 'get' | 'put' | 'delete',
  key: string,
  value: unknown = null,
): Promise<IDBRequest> {
  const opened = await openDatabase();
  return new Promise((resolve, reject) => {
    const transaction = opened.transaction(ORVIK_OBJECT_STORE_NAME, mode);
    const store = transaction.objectStore(ORVIK_OBJECT_STORE_NAME);
    const request = method === 'put' ? store.put(value, key) : store[method](key);
    // A request can succeed and its transaction still fail on commit, so success is reported only
    // here.
    transaction.oncomplete = () => resolve(request);
    transaction.onabort = () => reject(transaction.error);
    transaction.onerror = () => reject(transaction.error);
  });
}

export async function getRecord(key: string): Promise<unknown> {
  // A key without a record gives undefined.
  return (await handleLocalStoreData('readonly', 'get', key)).result;
}

export async function putRecord(key: string, value: unknown): Promise<void> {
  await handleLocalStoreData('readwrite', 'put', key, value);
}

export async function deleteRecord(key: string): Promise<void> {
  await handleLocalStoreData('readwrite', 'delete', key);
}
