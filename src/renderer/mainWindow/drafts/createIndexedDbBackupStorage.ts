import type { Backup, BackupStorage, LocalFileSnapshot } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { emailKey } from 'corvane-spec';

const itemStoreName = 'drafts';
/** The bytes of the items' files, by item and file: an item is written with each pause in typing. */
const fileStoreName = 'files';

const backupKinds = ['drafts', 'events', 'forms'] as const;

export type BackupKind = (typeof backupKinds)[number];

/** The database outlives a logout, so its name must not tell who was signed in. */
async function getDatabaseName(kind: BackupKind, email: string): Promise<string> {
  const address = new TextEncoder().encode(emailKey(email));
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', address));
  return `corvane-${kind}:${btoa(String.fromCharCode(...digest))}`;
}

function deleteDatabase(name: string): Promise<void> {
  return new Promise((resolve) => {
    const request = indexedDB.deleteDatabase(name);
    request.onsuccess = () => resolve();
    request.onerror = () => {
      console.error('Failed to delete the backups of an account', request.error);
      resolve();
    };
  });
}

/** Deletes all backups of an email address. Storages that are open write nothing any more. */
export async function deleteBackups(email: string): Promise<void> {
  const names = await Promise.all(backupKinds.map((kind) => getDatabaseName(kind, email)));
  await Promise.all(names.map(deleteDatabase));
}

type FileContent = NonNullable<LocalFileSnapshot['content']>;

/** Failures of a connection that the browser has closed, as it does before it deletes the data. */
const lostConnectionErrors = ['AbortError', 'InvalidStateError', 'UnknownError'];

const filesOf = (itemId: string) => IDBKeyRange.bound([itemId], [itemId, []]);

/**
 * Reads a stored file into memory, so that it outlives the backup that holds it. One unreadable file
 * must not cost the user the rest.
 */
async function readStoredFile(
  file: LocalFileSnapshot,
  content = file.content,
): Promise<LocalFileSnapshot> {
  if (!(content instanceof Blob)) return content ? { ...file, content } : file;
  try {
    return { ...file, content: new Uint8Array(await content.arrayBuffer()) };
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
export function createIndexedDbBackupStorage<Item extends Backup>(
  kind: BackupKind,
  email: string,
): BackupStorage<Item> {
  const listeners = new Set<(written?: Item) => void>();
  /**
   * The files of each item's latest write, which the next one doesn't copy again, unless it has a new
   * connection: the browser may have deleted the database since.
   */
  const latestFiles = new Map<
    string,
    { contents: Map<string, FileContent>; storedThrough?: IDBDatabase | undefined }
  >();
  let connection: Promise<IDBDatabase> | undefined;
  let isDeleted = false;

  function connect(): Promise<IDBDatabase> {
    if (isDeleted) return Promise.reject(new Error('The account of these backups was removed.'));
    connection ??= getDatabaseName(kind, email).then(open);
    return connection;
  }

  function open(name: string): Promise<IDBDatabase> {
    return new Promise((resolve, reject) => {
      const request = indexedDB.open(name, 2);
      request.onupgradeneeded = ({ oldVersion }) => {
        if (oldVersion < 1) request.result.createObjectStore(itemStoreName, { keyPath: 'id' });
        request.result.createObjectStore(fileStoreName);
      };
      request.onerror = () => reject(request.error);
      request.onsuccess = () => {
        request.result.onversionchange = ({ newVersion }) => {
          // An editor of the removed account may still be closing, and must not begin a new database.
          isDeleted ||= newVersion === null;
          disconnect();
        };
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
    operate: (items: IDBObjectStore, files: IDBObjectStore) => IDBRequest<T>,
    retries = 3,
  ): Promise<EitherResult<T>> {
    const connecting = connect();
    try {
      const stores = [itemStoreName, fileStoreName];
      const transaction = (await connecting).transaction(stores, mode, { durability: 'strict' });
      const [items, files] = stores.map((name) => transaction.objectStore(name));
      const request = operate(items as IDBObjectStore, files as IDBObjectStore);
      await new Promise((resolve, reject) => {
        transaction.oncomplete = resolve;
        // One that starts as the browser closes the connection reports nothing but this.
        transaction.onerror = ({ target }) => reject((target as IDBRequest).error);
        transaction.onabort = () => reject(transaction.error);
      });
      return ok(request.result);
    } catch (cause) {
      if (connection === connecting) disconnect();
      const isLost = cause instanceof DOMException && lostConnectionErrors.includes(cause.name);
      if (isLost && retries > 0) return run(mode, operate, retries - 1);
      return err({
        code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_OPERATION_FAILED,
        reason: `A ${mode} transaction of the draft storage failed.`,
        cause,
      });
    }
  }

  async function write<T>(operate: Parameters<typeof run<T>>[1], written?: Item) {
    const result = await run('readwrite', operate);
    if (result.isOk()) for (const listener of listeners) listener(written);
    return result.applyOnOk(() => undefined);
  }

  return {
    async get(id) {
      const stored = new Map<string, FileContent>();
      const item = await run<Item | undefined>('readonly', (items, files) => {
        files.openCursor(filesOf(id)).onsuccess = ({ target }) => {
          const cursor = (target as IDBRequest<IDBCursorWithValue | null>).result;
          if (!cursor) return;
          stored.set((cursor.key as string[])[1] ?? '', cursor.value);
          cursor.continue();
        };
        return items.get(id);
      });
      if (item.isErr()) return item;
      if (item.value) {
        const localFiles = await Promise.all(
          item.value.localFiles.map((file) => readStoredFile(file, stored.get(file.id))),
        );
        return ok({ ...item.value, localFiles });
      }
      return err({
        code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_NOT_FOUND,
        reason: `No local draft has the id ${id}.`,
      });
    },
    list: () => run<Item[]>('readonly', (items) => items.getAll()),
    async set(item) {
      const { id } = item;
      const latest = latestFiles.get(id);
      const contents = new Map(
        item.localFiles.flatMap((file) => (file.content ? [[file.id, file.content]] : [])),
      );
      const files: NonNullable<typeof latest> = { contents };
      latestFiles.set(id, files);
      let database: IDBDatabase | undefined;
      const result = await write((itemStore, fileStore) => {
        database = fileStore.transaction.db;
        // While a write runs, or after one has failed, nobody knows which files are there.
        const known = latest?.storedThrough === database ? latest.contents : undefined;
        if (!known) fileStore.delete(filesOf(id));
        for (const fileId of known?.keys() ?? []) {
          if (!contents.has(fileId)) fileStore.delete([id, fileId]);
        }
        for (const [fileId, content] of contents) {
          if (known?.get(fileId) !== content) fileStore.put(content, [id, fileId]);
        }
        const localFiles = item.localFiles.map(({ content: _, ...file }) => file);
        return itemStore.put({ ...item, localFiles });
      }, item);
      files.storedThrough = result.isOk() ? database : undefined;
      return result;
    },
    delete(id) {
      latestFiles.delete(id);
      return write((items, files) => {
        files.delete(filesOf(id));
        return items.delete(id);
      });
    },
    clear() {
      latestFiles.clear();
      return write((items, files) => {
        files.clear();
        return items.clear();
      });
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
