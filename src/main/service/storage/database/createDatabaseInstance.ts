import BetterSqlite3 from 'better-sqlite3';
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { createOwnerOnlyFile } from './databaseFiles.ts';

/** Why a database operation failed; `errcode` is SQLite's own code, such as "SQLITE_FULL". */
export interface DatabaseError extends BasicError {
  errcode?: string;
}

export type DatabaseResult<T> = EitherResult<T, DatabaseError>;

type Parameters = readonly (string | number | null)[];

/**
 * Opens a SQLite file for a store that prepares its own statements. A missing file is created, for
 * its owner only. This and all statements throw.
 */
export function openConnection(
  path: string,
  options: BetterSqlite3.Options = {},
): BetterSqlite3.Database {
  if (path !== ':memory:' && !options.readonly) createOwnerOnlyFile(path);
  return new BetterSqlite3(path, options);
}

export type PrepareStatement = <Row>(sql: string) => BetterSqlite3.Statement<unknown[], Row>;

/** Prepares each statement once. Don't build texts from values: all of them are kept. */
export function createStatementCache(connection: BetterSqlite3.Database): PrepareStatement {
  const statements = new Map<string, BetterSqlite3.Statement>();
  return <Row>(sql: string) => {
    const statement = statements.get(sql) ?? connection.prepare(sql);
    statements.set(sql, statement);
    return statement as BetterSqlite3.Statement<unknown[], Row>;
  };
}

/** A SQLite file that is used with plain SQL. Nothing is thrown. */
export interface Database {
  /** Opens the file and creates it, for its owner only, when it is missing. */
  open(): DatabaseResult<undefined>;
  /** Runs statements that take no parameters. */
  exec(sql: string): DatabaseResult<undefined>;
  /** Runs one statement; `changes` is the number of rows that it changed. */
  run(sql: string, parameters?: Parameters): DatabaseResult<{ changes: number }>;
  /** The first row that a query finds. */
  get<Row>(sql: string, parameters?: Parameters): DatabaseResult<Row | undefined>;
  /** All rows that a query finds. */
  all<Row>(sql: string, parameters?: Parameters): DatabaseResult<Row[]>;
  /** Commits what `work` wrote if it returns Ok, and rolls everything back otherwise. */
  transaction<T>(work: () => DatabaseResult<T>): DatabaseResult<T>;
  close(): DatabaseResult<undefined>;
}

/** Makes the database of a path; `open` comes first. */
export function createDatabaseInstance(
  path: string,
  openFile: (path: string) => BetterSqlite3.Database = openConnection,
): Database {
  let connection: BetterSqlite3.Database | undefined;
  let prepare: PrepareStatement;

  function attempt<T>(
    what: string,
    operation: (open: BetterSqlite3.Database) => T,
  ): DatabaseResult<T> {
    if (!connection) {
      return err({ code: GlobalErrCode.STORAGE_OP_ERROR, reason: `${path} is closed` });
    }
    try {
      return ok(operation(connection));
    } catch (exception) {
      return err(databaseError(`${what} failed in ${path}`, exception));
    }
  }

  return {
    open() {
      try {
        connection = openFile(path);
        prepare = createStatementCache(connection);
        return ok();
      } catch (exception) {
        return err(databaseError(`${path} can't be opened`, exception));
      }
    },
    exec: (sql) => attempt('a statement', (open) => void open.exec(sql)),
    run: (sql, parameters = []) =>
      attempt('a statement', () => {
        const { changes } = prepare(sql).run(...parameters);
        return { changes };
      }),
    get: <Row>(sql: string, parameters: Parameters = []) =>
      attempt('a query', () => prepare<Row>(sql).get(...parameters)),
    all: <Row>(sql: string, parameters: Parameters = []) =>
      attempt('a query', () => prepare<Row>(sql).all(...parameters)),
    transaction(work) {
      const begun = attempt('BEGIN', (open) => open.exec('BEGIN'));
      if (begun.isErr()) return begun;
      try {
        const result = work();
        if (result.isErr()) return result;
        const committed = attempt('COMMIT', (open) => open.exec('COMMIT'));
        return committed.isErr() ? committed : result;
      } finally {
        if (connection?.inTransaction) attempt('ROLLBACK', (open) => open.exec('ROLLBACK'));
      }
    },
    close() {
      const closed = attempt('closing', (open) => void open.close());
      connection = undefined;
      return closed;
    },
  };
}

function databaseError(what: string, exception: unknown): DatabaseError {
  const message = exception instanceof Error ? exception.message : String(exception);
  return {
    code: GlobalErrCode.STORAGE_OP_ERROR,
    reason: `${what}: ${message}`,
    cause: exception,
    errcode: sqliteCodeOf(exception),
  };
}

/** SQLite's own code of a failure. */
export function sqliteCodeOf(exception: unknown): string | undefined {
  return exception instanceof BetterSqlite3.SqliteError ? exception.code : undefined;
}
