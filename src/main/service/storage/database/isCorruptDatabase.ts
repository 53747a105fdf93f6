import type { DatabaseError } from './createDatabaseInstance.ts';

/** Whether a failure says that a database file is damaged beyond use. */
export function isCorruptDatabase({ errcode = '' }: Partial<DatabaseError>): boolean {
  return errcode.startsWith('SQLITE_CORRUPT') || errcode === 'SQLITE_NOTADB';
}
