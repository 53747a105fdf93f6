import type { Database, DatabaseResult } from './createDatabaseInstance.ts';

/** A commit need not wait for the disk: a power failure may lose it, but never corrupts the file. */
const writeAheadLog = `
  PRAGMA journal_mode = WAL;
  PRAGMA synchronous = NORMAL;
  SELECT count(*) FROM sqlite_schema;
`;

/** For caches, which can be rebuilt from the service. */
export function enableWriteAheadLog(
  database: Pick<Database, 'open' | 'exec' | 'close'>,
): DatabaseResult<undefined> {
  const enabled = database.exec(writeAheadLog);
  if (enabled.isOk() || !enabled.value.errcode?.startsWith('SQLITE_IOERR_SHM')) return enabled;
  // A full disk has no room for the shared-memory file, which an exclusive connection does without. It
  // has to be exclusive before it reads anything.
  for (const step of [database.close, database.open]) {
    const done = step();
    if (done.isErr()) return done;
  }
  return database.exec(`PRAGMA locking_mode = EXCLUSIVE; ${writeAheadLog}`);
}
