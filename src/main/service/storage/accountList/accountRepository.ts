/*
 * Reads and writes the rows of the Account and PendingAccountCleanup tables over one
 * better-sqlite3 connection, with results handed back as promises. Reads of accounts go through
 * findAll, which turns the stored flag into a boolean; toColumns does the reverse for inserts and
 * updates. Statements that change data go through write, which runs them and then calls
 * updateCopy. Changes of the status, the name and the retained flag all end in the shared update
 * function.
 */
import type BetterSqlite3 from 'better-sqlite3';
import { type EitherResult, ok } from 'corvane-err-utils';
import { isSameEmail } from 'corvane-spec';
import { createStatementCache } from '../database/createDatabaseInstance.ts';
import { updateCopy } from '../database/databaseCopy.ts';
import { wrapRepoOp } from '../database/wrapRepoOp.ts';
import { ACCOUNT_TYPE, type Account, type PendingAccountCleanup } from './account.ts';
import { accountDirectoryOf } from './accountDirectory.ts';

type Outcome<T> = Promise<EitherResult<T>>;

/**
 * The four optional fields have defaults in the Account table, so an insert may leave them out.
 * The three required ones are NOT NULL without a default.
 */
type NewAccount = Pick<Account, 'name' | 'connectionConfig' | 'relativeDataPath'> &
  Partial<Pick<Account, 'email' | 'type' | 'status' | 'retainedOnly'>>;

/**
 * SQLite has no boolean type, so the flag comes back from a query as a number.
 */
type StoredAccount = Omit<Account, 'retainedOnly'> & { retainedOnly: number };

/** The mailboxes that the application knows. */
export interface AccountRepository {
  findOneById(id: number): Outcome<Account | undefined>;
  /** Finds an account of the service by its address, however it is spelt. */
  findByEmail(email: string): Outcome<Account | undefined>;
  /** All accounts of a type, in the order in which they were added. */
  findByType(filter: { type: ACCOUNT_TYPE }): Outcome<Account[]>;
  /** Adds a mailbox and returns its id. */
  add(account: NewAccount): Outcome<number>;
  /**
   * Fields that are absent or undefined keep their stored values. An id that matches no row
   * changes nothing and is not reported.
   */
  update(id: number, changes: Partial<NewAccount>): Outcome<undefined>;
  updateStatus(id: number, status: string): Outcome<undefined>;
  updateDisplayName(id: number, name: string): Outcome<undefined>;
  /** Keeps an account only as one that the user has logged out of. */
  retainCorvaneAccount(email: string): Outcome<undefined>;
  /**
   * Removes the row only; the files in the account's directory are not touched here.
   */
  delete(id: number): Outcome<undefined>;
  /** Whether some account still uses a directory. */
  hasAccountReferencingDirectory(relativeDataPath: string): Outcome<boolean>;
  /**
   * The query sets no order, so callers must not rely on one.
   */
  findPendingCleanups(): Outcome<PendingAccountCleanup[]>;
  addPendingCleanup(cleanup: Omit<PendingAccountCleanup, 'cleanupId'>): Outcome<undefined>;
  deletePendingCleanup(cleanupId: number): Outcome<undefined>;
}

/**
 * Every operation that writes is one statement: there is one connection for all, so a transaction
 * of several steps would take the statements of others with it.
 */
export function createAccountRepository(connection: BetterSqlite3.Database): AccountRepository {
  const prepare = createStatementCache(connection);

  // Writes have to pass through here so that updateCopy follows them; a direct
  // prepare(...).run(...) would skip it. If the statement throws, updateCopy is not reached.
  function write(sql: string, ...values: unknown[]): BetterSqlite3.RunResult {
    const done = prepare(sql).run(...values);
    updateCopy(connection.name);
    return done;
  }

  // The condition becomes part of the SQL text, so it must be a fixed string of this code;
  // anything variable belongs in values, which are bound to the placeholders. Ids only grow, so
  // ordering by id gives the order of insertion.
  const findAll = (condition: string, ...values: (string | number)[]): Account[] =>
    prepare<StoredAccount>(`SELECT * FROM Account WHERE ${condition} ORDER BY id`)
      .all(...values)
      .map((row) => ({ ...row, retainedOnly: row.retainedOnly === 1 }));

  const update: AccountRepository['update'] = (id, changes) =>
    wrapRepoOp(() => {
      const { columns, values } = toColumns(changes);
      // An array in a template string is joined with commas. For { name: 'A', status: 'x' } the
      // statement becomes UPDATE Account SET "name" = ?,"status" = ? WHERE id = ?, run with 'A',
      // 'x' and the id.
      const assignments = columns.map((column) => `${column} = ?`);
      // Without a column the SET clause would be empty, which is a syntax error in SQL.
      if (columns.length > 0) {
        write(`UPDATE Account SET ${assignments} WHERE id = ?`, ...values, id);
      }
      return undefined;
    }, 'update account failed');

  const findByEmail: AccountRepository['findByEmail'] = (email) =>
    wrapRepoOp(() => {
      // isSameEmail decides in JavaScript what counts as the same address, so the candidates are
      // loaded first instead of being compared in SQL. Accounts of other types are left out even
      // if they carry this address. If several match, the one with the lowest id wins.
      const all = findAll('type = ?', ACCOUNT_TYPE.CORVANE);
      return all.find((account) => isSameEmail(account.email, email));
    }, 'find account by email failed');

  return {
    // The id is the primary key, so there is at most one row; with none, the first element is
    // undefined.
    findOneById: (id) => wrapRepoOp(() => findAll('id = ?', id)[0], 'find account by id failed'),
    findByEmail,
    findByType: ({ type }) =>
      wrapRepoOp(() => findAll('type = ?', type), 'find accounts by type failed'),
    add: (account) =>
      wrapRepoOp(() => {
        // Columns that are not given are left out of the statement, so that their table defaults
        // apply. An account with just the three required fields yields three quoted columns and
        // the places ?,?,?.
        const { columns, values } = toColumns(account);
        const places = columns.map(() => '?');
        const sql = `INSERT INTO Account (${columns}) VALUES (${places})`;
        // better-sqlite3 types the row id as number or bigint, hence the conversion.
        return Number(write(sql, ...values).lastInsertRowid);
      }, 'add account failed'),
    update,
    updateStatus: (id, status) => update(id, { status }),
    updateDisplayName: (id, name) => update(id, { name }),
    // An address without an account is no error: the result is ok and nothing is written. For a
    // known one the row stays, and only its flag changes, stored as 1.
    async retainCorvaneAccount(email) {
      const found = await findByEmail(email);
      if (found.isErr()) return found;
      return found.value ? update(found.value.id, { retainedOnly: true }) : ok();
    },
    delete: (id) =>
      wrapRepoOp(() => {
        write('DELETE FROM Account WHERE id = ?', id);
        return undefined;
      }, 'delete account failed'),
    hasAccountReferencingDirectory: (relativeDataPath) =>
      wrapRepoOp(() => {
        // The condition 'true' selects every account, including retained ones. The comparison uses
        // what accountDirectoryOf returns for each account, not the bare column.
        const directories = findAll('true').map(accountDirectoryOf);
        // Paths that differ only in case count as the same directory: 'Data/A' matches 'data/a'.
        const wanted = relativeDataPath.toLowerCase();
        return wanted !== '' && directories.some((path) => path.toLowerCase() === wanted);
      }, 'find accounts of a directory failed'),
    findPendingCleanups: () =>
      wrapRepoOp(
        () => prepare<PendingAccountCleanup>('SELECT * FROM PendingAccountCleanup').all(),
        'find account cleanups failed',
      ),
    addPendingCleanup: ({ accountEmail, relativeDataPath }) =>
      wrapRepoOp(() => {
        const sql =
          'INSERT INTO PendingAccountCleanup (accountEmail, relativeDataPath) VALUES (?, ?)';
        write(sql, accountEmail, relativeDataPath);
        return undefined;
      }, 'add account cleanup failed'),
    deletePendingCleanup: (cleanupId) =>
      wrapRepoOp(() => {
        write('DELETE FROM PendingAccountCleanup WHERE cleanupId = ?', cleanupId);
        return undefined;
      }, 'delete account cleanup failed'),
  };
}

/** The columns that an account or a change of one names, and their values in SQLite. */
function toColumns(account: Partial<NewAccount>) {
  // An undefined value means "not given", so its column is dropped rather than written. Of the
  // remaining values, booleans become 1 or 0, because better-sqlite3 cannot bind a boolean.
  const given = Object.entries(account).filter(([, value]) => value !== undefined);
  return {
    columns: given.map(([column]) => `"${column}"`),
    values: given.map(([, value]) => (typeof value === 'boolean' ? Number(value) : value)),
  };
}
