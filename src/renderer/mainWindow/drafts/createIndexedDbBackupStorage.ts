import type { BackupStorage, LocalBackupItem, LocalFileSnapshot } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

const storeName = 'drafts';

export type BackupKind = 'drafts' | 'events' | 'forms';

/** The database outlives a logout, so its name must not tell who was signed in. */
async function getDatabaseName(kind: BackupKind, email: string): Promise<string> {
  const address = new TextEncoder().encode(email.toLowerCase());
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', address));
  return `corvane-${kind}:${btoa(String.fromCharCode(...digest))}`;
}

/**
 * Reads a stored file into memory, so that it outlives the backup that holds it. One unreadable file
 * must not cost the user the rest.
 */
async function readStoredFile(file: LocalFileSnapshot): Promise<LocalFileSnapshot> {
  if (!(file.content instanceof Blob)) return file;
  try {
    return { ...file, content: new Uint8Array(await file.content.arrayBuffer()) };
  } catch (cause) {
    const code = GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_OPERATION_FAILED;
    const error = { code, reason: 'Cannot read stored attachment.', cause };
    return { ...file, content: undefined, error };
  }
}

/**
 * The local backups of one kind and email address. The database opens on first use. Only `get` loads
 * the files, since a list doesn't need them.
 */
export function createIndexedDbBackupStorage<Item extends LocalBackupItem>(
  kind: BackupKind,
  email: string,
): BackupStorage<Item> {
  const listeners = new Set<() => void>();
  let connection: Promise<IDBDatabase> | undefined;

  function connect(): Promise<IDBDatabase> {
    connection ??= getDatabaseName(kind, email).then(open);
    return connection;
  }

  function open(name: string): Promise<IDBDatabase> {
    return new Promise((resolve, reject) => {
      const request = indexedDB.open(name, 1);
      request.onupgradeneeded = () =>
        request.result.createObjectStore(storeName, { keyPath: 'id' });
      request.onerror = () => reject(request.error);
      request.onsuccess = () => {
        request.result.onversionchange = disconnect;
        resolve(request.result);
      };
    });
  }

  function disconnect() {
    connection?.then(
      (database) => database.close(),
      () => undefined,
    );
    connection = undefined;
  }

  /** Resolves once the transaction has committed, so that a reported write is on disk. */
  async function run<T>(
    mode: IDBTransactionMode,
    operate: (store: IDBObjectStore) => IDBRequest<T>,
  ): Promise<EitherResult<T>> {
    try {
      const transaction = (await connect()).transaction(storeName, mode, { durability: 'strict' });
      const request = operate(transaction.objectStore(storeName));
      await new Promise((resolve, reject) => {
        transaction.oncomplete = resolve;
        transaction.onabort = () => reject(transaction.error);
      });
      return ok(request.result);
    } catch (cause) {
      disconnect();
      return err({
        code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_OPERATION_FAILED,
        reason: `A ${mode} transaction of the draft storage failed.`,
        cause,
      });
    }
  }

  async function write<T>(operate: (store: IDBObjectStore) => IDBRequest<T>) {
    const result = await run('readwrite', operate);
    if (result.isOk()) for (const listener of listeners) listener();
    return result.applyOnOk(() => undefined);
  }

  return {
    async get(id) {
      const item = await run<Item | undefined>('readonly', (store) => store.get(id));
      if (item.isErr()) return item;
      if (item.value) {
        const localFiles = await Promise.all(item.value.localFiles.map(readStoredFile));
        return ok({ ...item.value, localFiles });
      }
      return err({
        code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_NOT_FOUND,
        reason: `No local draft has the id ${id}.`,
      });
    },
    list: () => run<Item[]>('readonly', (store) => store.getAll()),
    set: (item) => write((store) => store.put(item)),
    delete: (id) => write((store) => store.delete(id)),
    clear: () => write((store) => store.clear()),
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
