import type { Backup, BackupStorage, LocalFileSnapshot } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { emailKey } from 'corvane-spec';
import { createSerialQueue, type SerialQueue } from 'corvane-utils';
import { type EncryptedFile, encryptFile } from './encryptFile.ts';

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

type StoredContent = FileContent | EncryptedFile;

export interface StoredFileSnapshot extends LocalFileSnapshot {
  /** Its bytes are only stored encrypted. */
  isProtected?: true;
  /** For a protected one, `get` returns this in place of `content`. */
  encryptedContent?: EncryptedFile;
}

/**
 * Precedes the file's id in the key of encrypted bytes. The write that adds them removes those in the
 * clear, and an older version finds none rather than take them for the file.
 */
const encryptedPrefix = 'encrypted:';

type FileKey = [itemId: string, contentId: string];
type FileContents = ReadonlyMap<string, FileContent | undefined>;

/** What the writes of an item know of its files, so that they don't copy any again. */
interface ItemFiles {
  copyInOrder: SerialQueue;
  /** Those of the latest write. */
  wanted?: FileContents | undefined;
  /** Those that are on the disk, unless the browser has deleted the database since. */
  stored?: FileContents | undefined;
  database?: IDBDatabase;
}

/** Failures of a connection that the browser has closed, as it does before it deletes the data. */
const lostConnectionErrors = ['AbortError', 'InvalidStateError', 'UnknownError'];

const filesOf = (itemId: string) => IDBKeyRange.bound([itemId], [itemId, []]);

/** Encrypts those of protected files. */
async function prepareContents(
  contents: Iterable<[contentId: string, content: FileContent | undefined]>,
): Promise<EitherResult<Map<string, StoredContent>>> {
  const prepared = new Map<string, StoredContent>();
  for (const [contentId, content] of contents) {
    if (!content) continue;
    const stored = contentId.startsWith(encryptedPrefix) ? await encryptFile(content) : ok(content);
    if (stored.isErr()) return stored;
    prepared.set(contentId, stored.value);
  }
  return ok(prepared);
}

/**
 * Reads a stored file into memory, so that it outlives the backup that holds it. One unreadable file
 * must not cost the user the rest.
 */
async function readStoredFile(
  file: StoredFileSnapshot,
  content: StoredContent | undefined = file.content,
): Promise<StoredFileSnapshot> {
  if (content && 'protectedKey' in content) return { ...file, encryptedContent: content };
  if (!(content instanceof Blob)) return content ? { ...file, content } : file;
  try {
    return { ...file, content: new Uint8Array(await content.arrayBuffer()), error: undefined };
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
  const itemFiles = new Map<string, ItemFiles>();
  let connection: Promise<IDBDatabase> | undefined;
  let isTidy = false;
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
    storeName: string,
    operate: (store: IDBObjectStore) => { readonly result: T },
    retries = 3,
  ): Promise<EitherResult<T>> {
    const connecting = connect();
    try {
      const transaction = (await connecting).transaction(storeName, mode, { durability: 'strict' });
      const request = operate(transaction.objectStore(storeName));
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
      if (isLost && retries > 0) return run(mode, storeName, operate, retries - 1);
      return err({
        code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_OPERATION_FAILED,
        reason: `A ${mode} transaction of the draft storage failed.`,
        cause,
      });
    }
  }

  async function changeItems(
    operate: (items: IDBObjectStore) => IDBRequest,
    written?: Item,
  ): Promise<EitherResult<undefined>> {
    const result = await run('readwrite', itemStoreName, operate);
    if (result.isOk()) for (const listener of listeners) listener(written);
    return result.applyOnOk(() => undefined);
  }

  /** The text doesn't wait for the files: from a slow drive, copying them can take minutes. */
  async function set(item: Item): Promise<EitherResult<undefined>> {
    const { id } = item;
    const files = itemFiles.get(id) ?? { copyInOrder: createSerialQueue() };
    itemFiles.set(id, files);
    // Not as soon as the database opens, which is while the application starts.
    if (!isTidy) void removeLeftFiles();
    const contents = new Map<string, FileContent | undefined>();
    const snapshots: readonly StoredFileSnapshot[] = item.localFiles;
    for (const { id: fileId, isProtected, content, keepsStoredContent } of snapshots) {
      const contentId = isProtected ? encryptedPrefix + fileId : fileId;
      if (content) contents.set(contentId, content);
      else if (keepsStoredContent) contents.set(contentId, files.wanted?.get(contentId));
    }
    files.wanted = contents;
    const isLatest = () => itemFiles.get(id) === files && files.wanted === contents;

    let database: IDBDatabase | undefined;
    const localFiles = snapshots.map(
      ({ content: _, keepsStoredContent: __, isProtected: ___, ...file }) => file,
    );
    const written = await changeItems((items) => {
      database = items.transaction.db;
      return items.put({ ...item, localFiles });
    }, item);
    if (written.isErr()) return written;

    const copying = files.copyInOrder(async () =>
      isLatest() ? copyFiles(id, files, contents, database) : ok(),
    );
    if (!item.localFiles.some(({ content }) => content)) return ok();
    const copied = await copying;
    // The browser has deleted the text meanwhile.
    const isLost = copied.isOk() && files.database !== database && isLatest();
    return isLost ? set(item) : copied;
  }

  async function copyFiles(
    id: string,
    files: ItemFiles,
    contents: FileContents,
    database: IDBDatabase | undefined,
  ): Promise<EitherResult<undefined>> {
    const { stored } = files;
    const isStored =
      files.database === database &&
      stored?.size === contents.size &&
      contents.entries().every(([key, it]) => stored.has(key) && stored.get(key) === it);
    if (isStored) return ok();

    const known = files.database === database ? stored : undefined;
    const changed = await prepareContents(
      contents.entries().filter(([contentId, content]) => known?.get(contentId) !== content),
    );
    // The item was deleted meanwhile.
    if (itemFiles.get(id) !== files) return ok();

    const result = changed.isErr()
      ? changed
      : await run('readwrite', fileStoreName, (store) => {
          files.database = store.transaction.db;
          store.getAllKeys(filesOf(id)).onsuccess = ({ target }) => {
            for (const key of (target as IDBRequest<FileKey[]>).result) {
              if (!contents.has(key[1])) store.delete(key);
            }
          };
          for (const [contentId, content] of changed.value) store.put(content, [id, contentId]);
          return { result: undefined };
        });
    // A new database lacks those that were known.
    files.stored = result.isOk() && files.database === database ? contents : undefined;
    // A file that can't be copied must not be tried again for one that keeps its content.
    if (result.isErr() && files.wanted === contents) files.wanted = undefined;
    return result;
  }

  /** Those of items that were deleted just before the application ended. */
  async function removeLeftFiles(): Promise<void> {
    isTidy = true;
    const files = await run('readonly', fileStoreName, (store) => store.getAllKeys());
    const items = await run('readonly', itemStoreName, (store) => store.getAllKeys());
    if (files.isErr() || items.isErr()) return;
    const left = new Set((files.value as FileKey[]).map(([id]) => id));
    for (const id of items.value) left.delete(id as string);
    for (const id of left) if (!itemFiles.has(id)) void deleteFiles(id);
  }

  const deleteFiles = (id: string) =>
    run('readwrite', fileStoreName, (store) => store.delete(filesOf(id)));

  return {
    async get(id) {
      const item = await run<Item | undefined>('readonly', itemStoreName, (items) => items.get(id));
      if (item.isErr()) return item;
      if (!item.value) {
        return err({
          code: GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_NOT_FOUND,
          reason: `No local draft has the id ${id}.`,
        });
      }
      if (item.value.localFiles.length === 0) return ok(item.value);
      // They may still be waiting for those of an earlier write.
      await itemFiles.get(id)?.copyInOrder(async () => undefined);
      const stored = new Map<string, StoredContent>();
      const files = await run('readonly', fileStoreName, (store) => {
        const request = store.openCursor(filesOf(id));
        request.onsuccess = () => {
          const cursor = request.result;
          if (!cursor) return;
          const [, contentId] = cursor.key as FileKey;
          stored.set(contentId.replace(encryptedPrefix, ''), cursor.value);
          cursor.continue();
        };
        return request;
      });
      if (files.isErr()) return files;
      const localFiles = await Promise.all(
        item.value.localFiles.map((file) => readStoredFile(file, stored.get(file.id))),
      );
      return ok({ ...item.value, localFiles });
    },
    list: () => run<Item[]>('readonly', itemStoreName, (items) => items.getAll()),
    set,
    delete(id) {
      itemFiles.delete(id);
      const deleted = changeItems((items) => items.delete(id));
      // Nobody waits for this: it comes after the file that is being copied for another item.
      void deleteFiles(id);
      return deleted;
    },
    clear() {
      itemFiles.clear();
      const deleted = changeItems((items) => items.clear());
      void run('readwrite', fileStoreName, (store) => store.clear());
      return deleted;
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
