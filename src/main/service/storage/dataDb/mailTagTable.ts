/*
 * Holds the statements for the MailTag table, with the values of a tag taken in the order of one
 * column list. That list serves both the insert by position and the update by name, so it has to
 * follow the table that initializeDataDB creates. Rows are returned with NULL turned into absent
 * fields, and createMailTagDAO binds the functions to one database.
 */
import type { StorageTag } from 'corvane-incremental-sync';
import type { Database } from '../database/createDatabaseInstance.ts';
import { type Row, withoutNulls } from './rows.ts';

/** All columns after `id`, in their physical order. */
const columns = [
  'name',
  'color',
  'beebox',
  'mailTotal',
  'mailUnread',
  'pop',
  'ai',
  'aiDescription',
  'aiTagType',
  'aiTagInitialized',
  'sortOrder',
] as const;

const columnValues = (tag: StorageTag) => columns.map((column) => tag[column] ?? null);

export function addOrReplaceMailTag(database: Database, tag: StorageTag) {
  // The statement names no columns, so values are matched by position: one placeholder for the id
  // and eleven for the list, twelve in all. A list that differs from the table in length or order
  // would fail or fill the wrong columns.
  const sql = `INSERT OR REPLACE INTO MailTag VALUES (?${', ?'.repeat(columns.length)})`;
  return database.run(sql, [tag.id, ...columnValues(tag)]).applyOnOk(({ changes }) => changes);
}

/** Absent fields overwrite the stored values with NULL. */
export function updateMailTag(database: Database, tag: StorageTag) {
  const sql = `UPDATE MailTag SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`;
  return database.run(sql, [...columnValues(tag), tag.id]).applyOnOk(({ changes }) => changes);
}

export function deleteMailTagById(database: Database, id: string) {
  return database.run('DELETE FROM MailTag WHERE id = ?', [id]);
}

export function queryMailTagById(database: Database, id: string) {
  return database
    .get<Row<StorageTag>>('SELECT * FROM MailTag WHERE id = ?', [id])
    .applyOnOk((row) => row && withoutNulls<StorageTag>(row));
}

/** Oldest tag first, so that editing a tag does not move it. */
export function getAllMailTags(database: Database) {
  // The ids are text, so sorting by length first puts '9' before '10'; a plain text order would
  // reverse them.
  return database
    .all<Row<StorageTag>>('SELECT * FROM MailTag ORDER BY length(id), id')
    .applyOnOk((rows) => rows.map(withoutNulls<StorageTag>));
}

export function deleteAllMailTags(database: Database) {
  return database.run('DELETE FROM MailTag');
}

export type MailTagDAO = ReturnType<typeof createMailTagDAO>;

export function createMailTagDAO(database: Database) {
  return {
    addOrReplace: (tag: StorageTag) => addOrReplaceMailTag(database, tag),
    update: (tag: StorageTag) => updateMailTag(database, tag),
    deleteById: (id: string) => deleteMailTagById(database, id),
    queryById: (id: string) => queryMailTagById(database, id),
    getAll: () => getAllMailTags(database),
  };
}
