import { statSync } from 'node:fs';
import type BetterSqlite3 from 'better-sqlite3';
import { openConnection, sqliteCodeOf } from './createDatabaseInstance.ts';

/**
 * Opens a cache, which can be rebuilt from the service. `newFileSettings` are for a file that is still
 * empty. This and all statements throw.
 */
export function openCache(
  path: string,
  newFileSettings = '',
  lockingMode: 'NORMAL' | 'EXCLUSIVE' = 'NORMAL',
): BetterSqlite3.Database {
  const connection = openConnection(path);
  try {
    if (statSync(path).size === 0) connection.exec(newFileSettings);
    // A commit need not wait for the disk: a power failure may lose it, but never corrupts the file.
    return connection.exec(`
      PRAGMA locking_mode = ${lockingMode};
      PRAGMA journal_mode = WAL;
      PRAGMA synchronous = NORMAL;
      SELECT count(*) FROM sqlite_schema;
    `);
  } catch (exception) {
    connection.close();
    const hasNoRoom = sqliteCodeOf(exception)?.startsWith('SQLITE_IOERR_SHM');
    if (!hasNoRoom || lockingMode === 'EXCLUSIVE') throw exception;
    // A full disk has no room for the shared-memory file, which an exclusive connection does without. It
    // has to be exclusive before it reads anything.
    return openCache(path, newFileSettings, 'EXCLUSIVE');
  }
}
