/*
 * Holds the statements for the Folder table, whose key is the id together with the type. The
 * functions take the database as an argument and return its results, with rows passed through
 * withoutNulls so that NULL becomes an absent field. createMailFolderDAO binds them to one
 * database and narrows the queries to the mail folder types.
 */
import { FolderType, mailFolderTypes, type StorageFolder } from 'corvane-incremental-sync';
import type { Database } from '../database/createDatabaseInstance.ts';
import { type Row, withoutNulls } from './rows.ts';

type FolderKey = Pick<StorageFolder, 'id' | 'type'>;

export interface FolderUnreadCount {
  folderId: string;
  folderType: number;
  unreadCount: number;
}

/**
 * json_each unpacks one bound JSON text into rows, so a list of any length needs one placeholder
 * and the SQL stays the same. The text [1,3] matches the types 1 and 3; an empty list matches no
 * folder.
 */
const ofTypes = 'type IN (SELECT value FROM json_each(?))';

/**
 * The order must fit the placeholders of both statements below; id and type come last because the
 * UPDATE needs them in its WHERE clause. Absent fields become NULL, while a count of 0 stays 0.
 */
function columnValues({ id, type, name, parentId, pop, total, unread, order }: StorageFolder) {
  return [name, parentId, pop, total, unread, order, id, type].map((value) => value ?? null);
}

/** A folder that the service lists without a name must not keep the others from being stored. */
export function addOrReplaceFolder(database: Database, folder: StorageFolder) {
  // REPLACE removes a row with the same id and type first, so absent fields end up as NULL instead
  // of keeping their old values, unlike in updateFolder.
  return database.run(
    'INSERT OR REPLACE INTO Folder (name, parentId, pop, total, unread, "order", id, type) VALUES (?, ?, ?, ?, ?, ?, ?, ?)',
    columnValues({ ...folder, name: folder.name ?? '' }),
  );
}

/** Absent fields keep their stored values. */
export function updateFolder(database: Database, folder: StorageFolder) {
  // A bound NULL makes ifnull fall back to the column itself. For the same reason this statement
  // cannot reset a field to NULL.
  return database.run(
    `UPDATE Folder SET name = ifnull(?, name), parentId = ifnull(?, parentId), pop = ifnull(?, pop),
      total = ifnull(?, total), unread = ifnull(?, unread), "order" = ifnull(?, "order")
      WHERE id = ? AND type = ?`,
    columnValues(folder),
  );
}

export function queryFoldersBy(database: Database, { types }: { types: readonly number[] }) {
  return database
    .all<Row<StorageFolder>>(`SELECT * FROM Folder WHERE ${ofTypes} ORDER BY "order", id`, [
      JSON.stringify(types),
    ])
    .applyOnOk((rows) => rows.map(withoutNulls<StorageFolder>));
}

/**
 * A folder whose type is not among the given ones is not found, even if its id matches; the result
 * is then undefined.
 */
export function queryFolderBy(
  database: Database,
  { id, types }: { id: string; types: readonly number[] },
) {
  return database
    .get<Row<StorageFolder>>(`SELECT * FROM Folder WHERE id = ? AND ${ofTypes}`, [
      id,
      JSON.stringify(types),
    ])
    .applyOnOk((row) => row && withoutNulls<StorageFolder>(row));
}

/** Returns the number of changed rows. */
export function renameFolder(
  database: Database,
  { id, newName, type }: FolderKey & { newName: string },
) {
  return database
    .run('UPDATE Folder SET name = ? WHERE id = ? AND type = ?', [newName, id, type])
    .applyOnOk(({ changes }) => changes);
}

export function deleteFolderBy(database: Database, { id, type }: FolderKey) {
  return database.run('DELETE FROM Folder WHERE id = ? AND type = ?', [id, type]);
}

/** Returns whether the stored count has changed. */
export function updateFolderUnreadCount(
  database: Database,
  { folderId, folderType, unreadCount }: FolderUnreadCount,
) {
  // The count is bound twice, to set it and to compare it. IS NOT also works on NULL: a stored
  // NULL with a new count of 0 is updated and yields true, while a stored 5 with a new 5 changes
  // no row and yields false.
  const values = [unreadCount, folderId, folderType, unreadCount];
  return database
    .run('UPDATE Folder SET unread = ? WHERE id = ? AND type = ? AND unread IS NOT ?', values)
    .applyOnOk(({ changes }) => changes > 0);
}

/**
 * The sync keys live in another table and stay.
 */
export function deleteAllFolders(database: Database) {
  return database.run('DELETE FROM Folder');
}

export type MailFolderDAO = ReturnType<typeof createMailFolderDAO>;

/** The mail folders among the stored folders. */
export function createMailFolderDAO(database: Database) {
  // Renaming and deleting are bound to this type, so a folder of another type is left alone even
  // if it has the same id.
  const type = FolderType.CustomMailFolder;
  return {
    addOrReplace: (folder: StorageFolder) => addOrReplaceFolder(database, folder),
    update: (folder: StorageFolder) => updateFolder(database, folder),
    getAll: () => queryFoldersBy(database, { types: mailFolderTypes }),
    queryById: (id: string) => queryFolderBy(database, { id, types: mailFolderTypes }),
    renameCustomFolder: (id: string, newName: string) =>
      renameFolder(database, { id, newName, type }),
    deleteCustomFolder: (id: string) => deleteFolderBy(database, { id, type }),
    updateFolderUnreadCount: (count: FolderUnreadCount) => updateFolderUnreadCount(database, count),
  };
}
