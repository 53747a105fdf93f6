import type { Backup, BackupStorage, LocalFileSnapshot } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { emailKey } from 'corvane-spec';
import { createSerialQueue, type SerialQueue } from 'corvane-utils';

const itemStoreName = 'drafts';
/** The bytes of the items' files, by item and file: an item is written with each pause in typing. */
const fileStoreName = 'files';

const allStores = [itemStoreName, fileStoreName];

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

/**
 * The stored files of an item, which its next write doesn't copy again, unless it has a new connection:
 * the browser may have deleted the database since.
 */
interface CopiedFiles {
  copyInOrder: SerialQueue;
  contents?: ReadonlyMap<string, FileContent> | undefined;
  database?: IDBDatabase;
}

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
  const copiedFiles = new Map<string, CopiedFiles>();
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
    storeNames: readonly string[],
    operate: (...stores: IDBObjectStore[]) => { readonly result: T },
    retries = 3,
  ): Promise<EitherResult<T>> {
    const connecting = connect();
    try {
      const transaction = (await connecting).transaction(storeNames, mode, {
        durability: 'strict',
      });
      const request = operate(...storeNames.map((name) => transaction.objectStore(name)));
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
      if (isLost && retries > 0) return run(mode, storeNames, operate, retries - 1);
      return err({
        code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_OPERATION_FAILED,
        reason: `A ${mode} transaction of the draft storage failed.`,
        cause,
      });
    }
  }

  async function write(
    storeNames: readonly string[],
    operate: Parameters<typeof run<unknown>>[2],
    written?: Item,
  ) {
    const result = await run('readwrite', storeNames, operate);
    if (result.isOk()) for (const listener of listeners) listener(written);
    return result.applyOnOk(() => undefined);
  }

  /** The text doesn't wait for the files: from a slow drive, copying them can take minutes. */
  async function set(item: Item): Promise<EitherResult<undefined>> {
    const { id } = item;
    const copied = copiedFiles.get(id) ?? { copyInOrder: createSerialQueue() };
    copiedFiles.set(id, copied);
    let database: IDBDatabase | undefined;
    const localFiles = item.localFiles.map(({ content: _, ...file }) => file);
    const written = await write(
      [itemStoreName],
      (items) => {
        database = items.transaction.db;
        return items.put({ ...item, localFiles });
      },
      item,
    );
    if (written.isErr()) return written;

    const isDeleted = () => copiedFiles.get(id) !== copied;
    const result = await copied.copyInOrder(async () =>
      isDeleted() ? ok() : copyFiles(item, copied, database),
    );
    // The browser has deleted the text meanwhile.
    const isLost = result.isOk() && copied.database !== database && !isDeleted();
    return isLost ? set(item) : result;
  }

  async function copyFiles(
    { id, localFiles }: Item,
    copied: CopiedFiles,
    database: IDBDatabase | undefined,
  ): Promise<EitherResult<undefined>> {
    const contents = new Map(
      localFiles.flatMap((file) => (file.content ? [[file.id, file.content]] : [])),
    );
    const known = copied.database === database ? copied.contents : undefined;
    const removed = [...(known?.keys() ?? [])].filter((fileId) => !contents.has(fileId));
    const added = [...contents].filter(([fileId, content]) => known?.get(fileId) !== content);
    if (known && removed.length + added.length === 0) return ok();

    const result = await run('readwrite', [fileStoreName], (files) => {
      copied.database = files.transaction.db;
      // After a failure, nobody knows which files are there.
      if (!known) files.delete(filesOf(id));
      for (const fileId of removed) files.delete([id, fileId]);
      for (const [fileId, content] of added) files.put(content, [id, fileId]);
      return { result: undefined };
    });
    copied.contents = result.isOk() ? contents : undefined;
    return result;
  }

  return {
    async get(id) {
      const stored = new Map<string, FileContent>();
      const item = await run<Item | undefined>('readonly', allStores, (items, files) => {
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
    list: () => run<Item[]>('readonly', [itemStoreName], (items) => items.getAll()),
    set,
    delete(id) {
      copiedFiles.delete(id);
      return write(allStores, (items, files) => {
        files.delete(filesOf(id));
        return items.delete(id);
      });
    },
    clear() {
      copiedFiles.clear();
      return write(allStores, (items, files) => {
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
