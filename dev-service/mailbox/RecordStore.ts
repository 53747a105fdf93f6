/*
 * Stores JSON values by account and name, one row for each pair. Writing replaces the former value
 * as a whole, so a caller that wants to change a part reads the value first and writes the merged
 * result.
 */
import type { Database } from 'better-sqlite3';

export const recordTables = `
  CREATE TABLE records (
    account INTEGER NOT NULL,
    name TEXT NOT NULL,
    value TEXT NOT NULL,
    PRIMARY KEY (account, name)
  );
`;

/** Small things that an account keeps under a name, such as its list of favourites. */
export class RecordStore {
  readonly #database: Database;
  readonly #account: number;

  constructor(database: Database, account: number) {
    this.#database = database;
    this.#account = account;
  }

  read(name: string): unknown {
    const value = this.#database
      .prepare<unknown[], string>('SELECT value FROM records WHERE account = ? AND name = ?')
      .pluck()
      .get(this.#account, name);
    // Undefined means that no record exists; a stored null comes back as null.
    return value === undefined ? undefined : JSON.parse(value);
  }

  /** Replaces each of the account's values. */
  changeAll(change: (value: unknown) => unknown): void {
    // `all` fetches the rows before the loop starts, because better-sqlite3 refuses writes on a
    // connection while a query is still being iterated.
    const rows = this.#database
      .prepare<[number], { name: string; value: string }>(
        'SELECT name, value FROM records WHERE account = ?',
      )
      .all(this.#account);
    for (const { name, value } of rows) this.write(name, change(JSON.parse(value)));
  }

  write(name: string, value: unknown): void {
    this.#database
      .prepare('INSERT OR REPLACE INTO records VALUES (?, ?, ?)')
      .run(this.#account, name, JSON.stringify(value));
  }
}
