import type BetterSqlite3 from 'better-sqlite3';
import { NorvoDatabaseLogger } from './norvoDatabaseLogger.ts';

const logger = new NorvoDatabaseLogger();

export interface Table {
  name: string;
  /** The SQL type of each column. One that is added later needs a default, or has to allow NULL. */
  columns: Record<string, string>;
  /** The statements that create the table's indexes. */
  indexes?: readonly string[];
}

/**
 * Creates missing tables, columns and indexes, and drops indexes that are declared no longer or
 * otherwise. Nothing is written to a file that has them all.
 */
export function alignTables(connection: BetterSqlite3.Database, tables: readonly Table[]): void {
  const findColumns = connection
    .prepare<[string], string>('SELECT name FROM pragma_table_info(?)')
    .pluck();
  const findIndexes = connection.prepare<[string], { name: string; sql: string }>(
    "SELECT name, trim(sql) AS sql FROM sqlite_schema WHERE type = 'index' AND tbl_name = ? AND sql IS NOT NULL",
  );
  const change = (sql: string) => {
    logger.logSchemaBuild(sql);
    connection.exec(sql);
  };

  connection.transaction(() => {
    for (const { name, columns, indexes = [] } of tables) {
      const stored = findColumns.all(name);
      const missing = Object.entries(columns)
        .filter(([column]) => !stored.includes(column))
        .map(([column, type]) => `"${column}" ${type}`);
      if (stored.length === 0) change(`CREATE TABLE "${name}" (${missing.join(', ')})`);
      else for (const column of missing) change(`ALTER TABLE "${name}" ADD COLUMN ${column}`);

      const storedIndexes = findIndexes.all(name);
      for (const index of storedIndexes) {
        if (!indexes.includes(index.sql)) change(`DROP INDEX "${index.name}"`);
      }
      for (const sql of indexes) {
        if (!storedIndexes.some((index) => index.sql === sql)) change(sql);
      }
    }
  })();
}
